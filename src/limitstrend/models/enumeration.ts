/**
 * Makes numbers with names an enumeration that also turns a value back into its name, as displays expect of it:
 * `TraceTypeEnum[1]` is "Aim". Listing it gives each name once.
 */
export function enumeration<const Members extends Readonly<Record<string, number>>>(
  members: Members,
): Members {
  const result = { ...members };
  for (const [name, value] of Object.entries(members)) {
    if (!(value in result)) Object.defineProperty(result, value, { value: name });
  }
  return result;
}
