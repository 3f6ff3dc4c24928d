/** A call that didn't end with the status OK. */
export class GRPCWebError extends Error {
  override readonly name = 'GRPCWebError';

  constructor(
    readonly code: number,
    message: string,
    readonly metadata = new Headers(),
  ) {
    super(message);
  }
}
