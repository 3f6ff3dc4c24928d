/** Tells the operator that what he sees is old. The time is in milliseconds since 1970, or null if nothing ever came. */
export function outdatedText(lastUpdate: number | null): string {
  return lastUpdate === null
    ? 'The server does not answer'
    : `Not live. Last updated ${new Date(lastUpdate).toLocaleString(undefined, { hourCycle: 'h23' })}`;
}
