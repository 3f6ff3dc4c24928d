/** A log that refuses an entry loses it; the code that logs goes on. */
export function writeEntry(write: () => void): void {
  try {
    write();
  } catch {
    // There is no other place to tell.
  }
}
