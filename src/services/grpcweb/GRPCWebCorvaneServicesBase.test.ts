import { firstValueFrom, NEVER, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import {
  AdviseUser,
  type Any,
  SessionStatus,
  TokenStatus,
  UserStatus,
} from '#services/wire/generated/Lumeo.js';
import { GRPCWebCorvaneServicesBase } from './GRPCWebCorvaneServicesBase.ts';

class Library extends GRPCWebCorvaneServicesBase {
  bus!: MessageBus;

  protected override createServices(bus: MessageBus): void {
    this.bus = bus;
  }
}

const ADVISE = 'Lumeo::AdviseUser::AdviseUser';
const sessionInfo = {
  dataSessionId: '00010203-0405-0607-0809-0a0b0c0d0e0f',
  accessToken: 'secret-access',
  idToken: 'secret-identity',
};

let server: StationServer;
let library: Library;
let events: string[];
let log: string[];

beforeEach(async () => {
  server = await StationServer.start({ port: 0 });
  library = new Library();
  events = [];
  log = [];
});

afterEach(async () => {
  library.dispose();
  await server.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  expect(log.join('\n')).not.toContain('secret');
});

function register(url = `${server.url}/station/data`, session = sessionInfo): void {
  const write = (text: string) => log.push(text);
  const logger = { debug: write, info: write, warn: write, error: write, exception: write };
  library.register(logger, { url, sessionInfo: session });
  library.events.subscribe(({ message }) => events.push(message));
}

const seen = (...expected: string[]) => vi.waitFor(() => expect(events).toEqual(expected), 10_000);

function userStatus(tokenStatus: number, session: { status: number } | null): Any {
  return AnyUtils.packAny('kyv.UserStatus', UserStatus.encode({ status: tokenStatus, session }));
}

test('registers, advises the tokens, is ready, and reads a compressed reply', async () => {
  const decompress = vi.fn();
  const Original = DecompressionStream;
  vi.stubGlobal(
    'DecompressionStream',
    class extends Original {
      constructor(format: CompressionFormat) {
        super(format);
        decompress(format);
      }
    },
  );
  register();
  await seen('Registered', 'Ready');
  expect(library.isReady).toBe(true);
  const [advice] = server.requests;
  expect(advice).toMatchObject({ topic: ADVISE, reqno: '1' });
  expect(AdviseUser.decode(advice?.payload.value ?? new Uint8Array())).toEqual({
    accessToken: 'secret-access',
    idToken: 'secret-identity',
  });

  const long = AnyUtils.packAny(
    'kyv.Long',
    Uint8Array.from({ length: 6000 }, (_, index) => index % 251),
  );
  server.answer('Test::Long::Empty', () => [long]);
  const request = AnyUtils.packAny('google.protobuf.Empty', new Uint8Array());
  expect(await firstValueFrom(library.bus.send('Test::Long::Empty', request, false))).toEqual(long);
  expect(decompress).toHaveBeenCalledWith('gzip');

  await expect(firstValueFrom(library.bus.send('Test::Unknown::Empty', request, false))).rejects.toThrow(
    'Received Alert | Reqno: 3',
  );
});

test('tells of a lost connection, registers again, and keeps one reply stream', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const fetch = vi.spyOn(globalThis, 'fetch');
  const openStreams = () =>
    fetch.mock.calls.filter(([url, init]) => String(url).endsWith('/Recv') && !init?.signal?.aborted);
  register();
  await seen('Registered', 'Ready');

  server.dropConnections();
  await seen('Registered', 'Ready', 'Disconnected');
  expect(openStreams()).toHaveLength(0);

  vi.advanceTimersByTime(10_000);
  await seen('Registered', 'Ready', 'Disconnected', 'PageRefreshRequired');
  vi.advanceTimersByTime(10_000);
  await seen('Registered', 'Ready', 'Disconnected', 'PageRefreshRequired', 'PageRefreshRequired');
  expect(openStreams()).toHaveLength(1);
});

test('a server that is slow to register the page again is still heard, and not asked by ever more requests', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  register();
  await seen('Registered', 'Ready');
  server.dropConnections();
  await seen('Registered', 'Ready', 'Disconnected');

  const waiting: { answer: () => void; signal?: AbortSignal | null }[] = [];
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (String(url).endsWith('/Register')) {
      await new Promise<void>((answer) => waiting.push({ answer, signal: init?.signal }));
    }
    return fetch(url, init);
  });
  for (const attempts of [1, 2, 3, 4, 5, 6, 7, 8]) {
    vi.advanceTimersByTime(10_000);
    await vi.waitFor(() => expect(waiting).toHaveLength(attempts), 10_000);
  }
  const open = waiting.filter(({ signal }) => !signal?.aborted);
  expect(open).toHaveLength(3);
  open[0]?.answer();
  await seen('Registered', 'Ready', 'Disconnected', 'PageRefreshRequired');
});

test('disposal sends the disconnect last, in a request that outlives the page', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch');
  register();
  await seen('Registered', 'Ready');
  library.dispose();
  library.dispose();
  const [, init] = fetch.mock.lastCall ?? [];
  expect(init).toMatchObject({ keepalive: true, signal: { aborted: false } });
  await vi.waitFor(
    () => expect(server.requests.map(({ topic }) => topic)).toEqual([ADVISE, 'Lumeo::Disconnect::Empty']),
    10_000,
  );
});

test('follows the state of session and tokens', async () => {
  const statuses = new Subject<Any>();
  server.answer(ADVISE, () => statuses);
  register();
  await vi.waitFor(() => expect(statuses.observed).toBe(true), 10_000);
  const valid = { status: SessionStatus.SESSION_OK };
  statuses.next(userStatus(TokenStatus.TOKEN_VALIDATING, valid));
  statuses.next(userStatus(TokenStatus.TOKEN_REFRESH, valid));
  statuses.next(userStatus(TokenStatus.TOKEN_OK, { status: SessionStatus.SESSION_PENDING }));
  statuses.next(userStatus(TokenStatus.TOKEN_OK, valid));
  statuses.next(userStatus(TokenStatus.TOKEN_OK, valid));
  statuses.next(userStatus(TokenStatus.TOKEN_OK, null));
  await seen('Registered', 'TokenRefreshRequired', 'Ready', 'ErrorAuthenticating');
  expect(library.isReady).toBe(false);
});

test('tokens ask for others until new ones are accepted, also when the server has refused some', async () => {
  const advices: Subject<Any>[] = [];
  server.answer(ADVISE, () => {
    const statuses = new Subject<Any>();
    advices.push(statuses);
    return statuses;
  });
  const tell = (advice: number, tokens: number) =>
    advices[advice]?.next(userStatus(tokens, { status: SessionStatus.SESSION_OK }));
  register();
  await vi.waitFor(() => expect(advices).toHaveLength(1), 10_000);
  tell(0, TokenStatus.TOKEN_REFRESH);
  await seen('Registered', 'TokenRefreshRequired');
  library.updateUser('secret-new', 'secret-new');
  await vi.waitFor(() => expect(advices).toHaveLength(2), 10_000);
  tell(1, TokenStatus.TOKEN_INVALID_KEYS);
  tell(0, TokenStatus.TOKEN_OK);
  tell(0, TokenStatus.TOKEN_EXPIRED);
  await seen('Registered', 'TokenRefreshRequired', 'ErrorAuthenticating', 'Ready', 'TokenRefreshRequired');

  library.updateUser('secret-newer', 'secret-newer');
  await vi.waitFor(() => expect(advices).toHaveLength(3), 10_000);
  tell(2, TokenStatus.TOKEN_OK);
  tell(2, TokenStatus.TOKEN_REFRESH);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await vi.waitFor(() => expect(events.slice(5)).toEqual(['TokenRefreshRequired']), 10_000);
  vi.advanceTimersByTime(3_600_000);
  library.isReady = false;
  tell(0, TokenStatus.TOKEN_EXPIRED);
  tell(1, TokenStatus.TOKEN_EXPIRED);
  tell(2, TokenStatus.TOKEN_OK);
  await vi.waitFor(() => expect(events.slice(6)).toEqual(['Ready']), 10_000);
  expect(log.join('\n'), 'replaced tokens are no fault').not.toContain('no outstanding request');
});

test('reports a session that is not ready after ten seconds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  server.answer(ADVISE, () => NEVER);
  register();
  await seen('Registered');
  vi.advanceTimersByTime(10_000);
  await seen('Registered', 'ErrorCreateSessionTimeout');
});

test('reports nothing of a session that is ready', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  register();
  await seen('Registered', 'Ready');
  vi.advanceTimersByTime(10_000);
  expect(events).toEqual(['Registered', 'Ready']);
});

test.each([
  { name: 'an unreachable server', url: 'http://localhost:1', session: sessionInfo },
  { name: 'a session id that is no GUID', url: undefined, session: { ...sessionInfo, dataSessionId: 'x' } },
])('reports $name', async ({ url, session }) => {
  register(url, session);
  await seen('ErrorRegistering');
});
