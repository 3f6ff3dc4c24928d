const COMPRESSED = 0x01;
const TRAILERS = 0x80;

/** No reply comes near it: whoever announces more doesn't speak this protocol. */
const MAX_LENGTH = 64 * 2 ** 20;

export interface Frame {
  isTrailers: boolean;
  bytes: Uint8Array;
}

/** Each frame begins with a byte of flags and the length in four bytes, most significant first. */
export function encodeFrame(message: Uint8Array): Uint8Array<ArrayBuffer> {
  const frame = new Uint8Array(5 + message.length);
  new DataView(frame.buffer).setUint32(1, message.length);
  frame.set(message, 5);
  return frame;
}

/** Reads to the end of the body; a body that ends within a frame fails. */
export async function* readFrames(body: ReadableStream<Uint8Array>): AsyncGenerator<Frame> {
  const reader = body.getReader();
  let chunk: Uint8Array = new Uint8Array();

  /** The next bytes, or null at the end of the body. */
  async function take(length: number): Promise<Uint8Array<ArrayBuffer> | null> {
    const bytes = new Uint8Array(length);
    for (let filled = 0; filled < length; ) {
      if (chunk.length === 0) {
        const { done, value } = await reader.read();
        if (done && filled === 0) return null;
        if (done) throw new Error('The reply ended within a message');
        chunk = value;
      }
      const part = chunk.subarray(0, length - filled);
      bytes.set(part, filled);
      filled += part.length;
      chunk = chunk.subarray(part.length);
    }
    return bytes;
  }

  for (let head = await take(5); head; head = await take(5)) {
    const view = new DataView(head.buffer);
    const flags = view.getUint8(0);
    const length = view.getUint32(1);
    if (length > MAX_LENGTH) throw new Error(`The reply announces a message of ${length} bytes`);
    const bytes = await take(length);
    if (!bytes) throw new Error('The reply ended within a message');
    const isCompressed = (flags & COMPRESSED) !== 0 && length > 0;
    yield { isTrailers: (flags & TRAILERS) !== 0, bytes: isCompressed ? await gunzip(bytes) : bytes };
  }
}

async function gunzip(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const plain = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  return new Uint8Array(await new Response(plain).arrayBuffer());
}
