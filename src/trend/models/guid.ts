/** A new unique text; `crypto.randomUUID` is missing on pages served without TLS. */
export function guid(): string {
  const parts = crypto.getRandomValues(new Uint32Array(4));
  return Array.from(parts, (part) => part.toString(16).padStart(8, '0')).join('-');
}
