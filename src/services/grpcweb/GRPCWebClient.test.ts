import { lastValueFrom, toArray } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { EntityId } from '#services/wire/generated/Lumeo.js';
import { encodeFrame } from './frames.ts';
import { GRPCWebClient } from './GRPCWebClient.ts';

class TestClient extends GRPCWebClient {
  readonly ask = this.unary('test.Service/Ask', EntityId, EntityId);
  readonly listen = this.serverStreaming('test.Service/Listen', EntityId, EntityId);
}

const client = new TestClient('http://server/data');
const message = [...encodeFrame(EntityId.encode({ uuid: [1, 2, 3] }))];

function trailers(text: string): number[] {
  const frame = encodeFrame(new TextEncoder().encode(text));
  frame[0] = 0x80;
  return [...frame];
}

const OK = trailers('grpc-status: 0\r\n');

/** Delivers each byte as a chunk of its own. */
function answer(bytes: number[], init?: ResponseInit): void {
  const body = new ReadableStream({
    start(controller) {
      for (const byte of bytes) controller.enqueue(new Uint8Array([byte]));
      controller.close();
    },
  });
  vi.stubGlobal('fetch', async () => new Response(body, init));
}

afterEach(() => vi.unstubAllGlobals());

test('puts messages together from any chunks', async () => {
  answer([...message, ...message, ...OK]);
  const replies = await lastValueFrom(client.listen({}).pipe(toArray()));
  expect(replies.map(({ uuid }) => [...uuid])).toEqual([
    [1, 2, 3],
    [1, 2, 3],
  ]);
});

const compressedNothing = [1, 0, 0, 0, 0];

test.each([
  { name: 'no message, whose fields are all absent', bytes: OK },
  { name: 'an empty message that is flagged as compressed', bytes: [...compressedNothing, ...OK] },
  {
    name: 'trailers outside Latin-1',
    bytes: [...compressedNothing, ...trailers('x:✓\r\ngrpc-status:0\r\n')],
  },
])('a call succeeds with $name', async ({ bytes }) => {
  answer(bytes);
  expect((await lastValueFrom(client.ask({}))).uuid).toHaveLength(0);
});

test.each<{ name: string; bytes: number[]; init?: ResponseInit; error: object }>([
  {
    name: 'an error status after a message',
    bytes: [...message, ...trailers('Grpc-Status:7\r\ngrpc-message:100% refus%C3%A9: now\r\n')],
    error: { code: 7, message: '100% refusé: now' },
  },
  {
    name: 'a status among the headers',
    bytes: [],
    init: { headers: { 'grpc-status': '5', 'grpc-message': 'none' } },
    error: { code: 5, message: 'none' },
  },
  { name: 'no status', bytes: message, error: { code: 14, message: 'The reply ended without a status' } },
  {
    name: 'half a message',
    bytes: message.slice(0, -1),
    error: { code: 14, message: 'The reply ended within a message' },
  },
  {
    name: 'a text that only looks encoded',
    bytes: trailers('grpc-status:9\r\ngrpc-message:refus%E9\r\n'),
    error: { code: 9, message: 'refus%E9' },
  },
  {
    name: 'a page in place of a reply',
    bytes: [...new TextEncoder().encode('<!DOCTYPE html>')],
    init: { headers: { 'content-type': 'text/html' } },
    error: { code: 14, message: 'The reply is no message but text/html' },
  },
  {
    name: 'more bytes than any message has',
    bytes: [0, 4, 0, 0, 1],
    error: { code: 14, message: 'The reply announces a message of 67108865 bytes' },
  },
  {
    name: 'a gateway that answers',
    bytes: [],
    init: { status: 503, statusText: 'Busy' },
    error: { code: 14, message: 'HTTP status 503 Busy' },
  },
])('a call fails on $name', async ({ bytes, init, error }) => {
  answer(bytes, init);
  await expect(lastValueFrom(client.ask({}))).rejects.toMatchObject(error);
});

test('a call ends with its subscription', () => {
  const fetch = vi.fn((_url: string, _init: RequestInit) => new Promise(() => {}));
  vi.stubGlobal('fetch', fetch);
  client.listen({}).subscribe().unsubscribe();
  expect(fetch.mock.calls[0]?.[1].signal?.aborted).toBe(true);
});
