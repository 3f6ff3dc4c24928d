/** The text of an error, after the number that one of the host's carries. */
export function describeFailure(error: unknown): string {
  const { number, message } = (error ?? {}) as { number?: number; message?: string };
  return [number, message ?? String(error)].filter((part) => part != null).join(' ');
}
