import { createClient } from '@connectrpc/connect';
import { createGrpcWebTransport } from '@connectrpc/connect-node';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { lumeoService } from './lumeoService.ts';
import { StationServer } from './StationServer.ts';

let server: StationServer;
beforeEach(async () => {
  server = await StationServer.start({ port: 0 });
});
afterEach(() => server.stop());

test('registers, answers over the stream, and ends it when cut', async () => {
  const client: any = createClient(
    await lumeoService(),
    createGrpcWebTransport({ baseUrl: `${server.url}/station/data`, httpVersion: '1.1' }),
  );
  const { id } = await client.register({});
  expect(id.uuid).toHaveLength(16);
  const replies = client.recv(id)[Symbol.asyncIterator]();
  server.answer('Big', () => [AnyUtils.packAny('kyv.Big', new Uint8Array(9000))]);
  await client.sendOne({
    id,
    reqno: 5n,
    topic: 'Big',
    payload: { typeUrl: 'x', value: new Uint8Array([1]) },
  });
  const { value } = await replies.next();
  expect(value.reqno).toBe(5n);
  expect(value.payload.value).toHaveLength(9000);
  await client.sendOne({ id, reqno: 6n, topic: 'None' });
  expect((await replies.next()).value.payload.typeUrl).toBe('type.googleapis.com/kyv.Alert');
  server.dropConnections();
  await expect(replies.next()).rejects.toThrow();
});
