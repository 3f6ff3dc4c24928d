/** A text, a record that is written as JSON, or a function that yields either and runs only when it is written. */
export type LogMessage = string | object | (() => unknown);

/** What a logging call ends with: source names, of which only the first is used, and the message. */
export type LogArguments = [...sourceNames: (string | null | undefined)[], message: LogMessage];

export function readLogArguments(args: LogArguments): { source: string; message: LogMessage } {
  const source = args.length > 1 ? (args[0] as string | null | undefined) : null;
  return { source: source ?? '', message: args.at(-1) as LogMessage };
}

export function messageText(message: LogMessage): string {
  return toLogText(typeof message === 'function' ? message() : message);
}

/** A text for any value, also for one that JSON can't hold; it never throws. */
export function toLogText(value: unknown): string {
  const type = Object.prototype.toString.call(value);
  // A host's errors are none of the page's own.
  if (typeof value !== 'object' || value instanceof Error || type === '[object Error]') return String(value);
  try {
    return `${JSON.stringify(value)}`;
  } catch {
    return type;
  }
}
