/** The headers that come after a call's reply, with its status, by their names in lower case. */
export type Trailers = ReadonlyMap<string, string>;

/** A call that didn't end with the status OK. */
export class GRPCWebError extends Error {
  override readonly name = 'GRPCWebError';

  constructor(
    readonly code: number,
    message: string,
    readonly metadata: Trailers = new Map(),
  ) {
    super(message);
  }
}
