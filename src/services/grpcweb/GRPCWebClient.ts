import { defaultIfEmpty, Observable, single } from 'rxjs';
import { log } from '#services/utils/log.ts';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { encodeFrame, readFrames } from './frames.ts';
import { GRPCWebError, type Trailers } from './GRPCWebError.ts';

type Call<Request, Response> = (request: Fields<Request>) => Observable<Response>;

const OK = 0;
const UNKNOWN = 2;
const UNAVAILABLE = 14;

const CONTENT_TYPE = 'application/grpc-web+proto';

const HEADERS = {
  'Content-Type': CONTENT_TYPE,
  'X-Grpc-Web': '1',
  'Grpc-Accept-Encoding': 'gzip',
};

/**
 * Calls the methods of one gRPC-web service, which a subclass lists. A call leaves when its stream is subscribed,
 * ends when it is unsubscribed, and fails with a `GRPCWebError`.
 */
export class GRPCWebClient {
  /** Whether the calls made from now on outlive the page. */
  keepalive = false;

  constructor(private readonly url: string) {}

  protected unary<Request, Response>(
    method: string,
    request: MessageType<Request>,
    response: MessageType<Response>,
  ): Call<Request, Response> {
    const call = this.serverStreaming(method, request, response);
    // The one reply counts only once the status has said so. It may be left out when its every field has its default.
    return (fields) => call(fields).pipe(defaultIfEmpty(response.decode(new Uint8Array())), single());
  }

  protected serverStreaming<Request, Response>(
    method: string,
    request: MessageType<Request>,
    response: MessageType<Response>,
  ): Call<Request, Response> {
    return (fields) =>
      new Observable((subscriber) => {
        const cancel = new AbortController();
        const receive = (bytes: Uint8Array) => subscriber.next(response.decode(bytes));
        this.call(method, request.encode(fields), receive, cancel.signal).then(
          () => subscriber.complete(),
          (error) => subscriber.error(error),
        );
        return () => cancel.abort();
      });
  }

  private async call(
    method: string,
    message: Uint8Array,
    receive: (bytes: Uint8Array) => void,
    signal: AbortSignal,
  ): Promise<void> {
    let error: GRPCWebError | undefined;
    try {
      const response = await fetch(`${this.url}/${method}`, {
        method: 'POST',
        headers: HEADERS,
        body: encodeFrame(message),
        keepalive: this.keepalive,
        signal,
      });
      error = readStatus(await receiveReply(response, receive));
    } catch (failure) {
      error = new GRPCWebError(UNAVAILABLE, failure instanceof Error ? failure.message : String(failure));
    }
    // Requests carry the user's tokens: only the method and the status are for the log.
    if (!signal.aborted) log.debug`GRPCWebClient::call | ${method} | Status ${error?.code ?? OK}`;
    if (error) throw error;
  }
}

/** Hands on each message and returns the trailers, which a call that failed at once has among its headers. */
async function receiveReply(response: Response, receive: (bytes: Uint8Array) => void): Promise<Trailers> {
  if (response.headers.has('grpc-status')) return new Map(response.headers);
  if (!response.ok || !response.body)
    throw new Error(`HTTP status ${response.status} ${response.statusText}`);
  const type = response.headers.get('content-type') ?? CONTENT_TYPE;
  if (!type.startsWith('application/grpc')) throw new Error(`The reply is no message but ${type}`);
  let trailers: Trailers | undefined;
  for await (const { isTrailers, bytes } of readFrames(response.body)) {
    if (isTrailers) trailers = parseTrailers(bytes);
    else receive(bytes);
  }
  if (!trailers) throw new Error('The reply ended without a status');
  return trailers;
}

/** Not `Headers`, which refuse a text outside Latin-1. */
function parseTrailers(bytes: Uint8Array): Trailers {
  const lines = new TextDecoder().decode(bytes).split('\r\n').filter(Boolean);
  return new Map(
    lines.map((line) => {
      const [name = ''] = line.split(':', 1);
      return [name.toLowerCase(), line.slice(name.length + 1).trim()];
    }),
  );
}

function readStatus(trailers: Trailers): GRPCWebError | undefined {
  const code = Number(trailers.get('grpc-status') ?? UNKNOWN);
  if (code === OK) return undefined;
  const message = (trailers.get('grpc-message') ?? '').replace(/(%[\da-f]{2})+/gi, decodePercents);
  return new GRPCWebError(code, message, trailers);
}

/** Leaves a text as it is that only looks encoded. */
function decodePercents(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
