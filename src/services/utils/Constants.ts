/** The largest integer that a number holds exactly. */
export const MAX_SAFE_INTEGER = Number.MAX_SAFE_INTEGER;
