/*
 * Runs the services library and its proxy against a station started afresh for each test, and
 * checks what the operator sees and what the server receives. A proxy starts its session when it
 * is constructed; failures show up as notices in one shared zone, and functional log messages are
 * collected as text. Tests steer the station through play, which also returns the requests
 * received so far. Where a deadline matters, chosen timers are faked while the network stays real,
 * so faking has to begin before the code under test sets those timers.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { messageText } from '#core/logging/LogMessage.ts';
import { PageStation } from '#hosts/server/PageStation.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import { SubscribeFunction } from '#services/wire/generated/PointData.js';
import { CookieUtils } from './CookieUtils.ts';
import { CorvaneServicesProxy } from './CorvaneServicesProxy.ts';
import { PageReload } from './PageReload.ts';

const COOKIE = 'gdprc-operator';

/** The server of a busy machine takes its time. */
const eventually = (assertion: () => unknown) => vi.waitFor(assertion, 10_000);

const zone = new NotificationZoneViewModel();
const titles = () => zone.notifications().map(({ title }) => title);

let station: PageStation;
let library: GRPCWebCorvaneServicesPelori;
let log: string[];

beforeEach(async () => {
  log = [];
  vi.spyOn(PeloriFunctionalLogger, 'logMessageFunctional').mockImplementation(
    (_level, _group, _source, message) => {
      log.push(messageText(message));
    },
  );
  // The session looks for gdprc- plus the sub claim of the access token. Finding this cookie keeps
  // the cookie notice away, so tests can expect an empty list of titles.
  CookieUtils.setCookieValue(COOKIE, true, 60);
  station = await PageStation.start();
  EquipmentAppOptions.corvaneServicesUrl = `${station.url}/station/data`;
  EquipmentAppOptions.sessionInfoUrl = `${station.url}/station/auth/sessioninfo`;
  library = new GRPCWebCorvaneServicesPelori();
});

afterEach(async () => {
  library.dispose();
  await station.stop();
  // The zone outlives a test, so a leftover notice would turn up in the next one's titles. The
  // loop walks a copy, since hiding may change the list under it.
  for (const notice of [...zone.notifications()]) zone.hideNotification(notice);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function connect(): Promise<CorvaneServicesProxy> {
  const proxy = new CorvaneServicesProxy(library);
  await eventually(() => expect(proxy.isLoaded()).toBe(true));
  return proxy;
}

test('a page gets its session, registers and shows its first view; the log keeps the session id to itself', async () => {
  const proxy = await connect();
  const view = await new Promise((resolve) => {
    proxy.getViewDefinition({}, {}, (_id, definition) => resolve(definition));
  });
  expect(view).toMatchObject({ viewContext: { pointName: '$ASSETMODEL' } });
  expect(titles()).toEqual([]);
  expect(log).toContain(
    `CorvaneServicesProxy::initialise | Initialising CorvaneServices | requirements ["url","sessioninfo"] | connectionUrl ${station.url}/station/data | dataSessionId ***`,
  );
  expect(log.join('\n')).not.toMatch(/[\da-f]{8}-[\da-f]{4}-/i);
});

test('a refused session leaves the page unregistered and tells the operator; once there is one, a new page tries again', async () => {
  // RxJS schedules its delays with setInterval, so this puts the page's one-minute retry under the
  // test's control, while the requests run in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const reload = vi.spyOn(PageReload, 'request').mockResolvedValue();
  await station.play({ session: { refused: true } });
  const proxy = new CorvaneServicesProxy(library);
  await eventually(() => expect(titles()).toEqual(['Cannot connect to server']));
  expect(log).toContain(
    'CorvaneServicesProxy::_getSessionInfo | Unable to get session info 401 (Unauthorized)',
  );
  expect(proxy.isLoaded()).toBe(false);
  expect(await station.play()).toEqual([]);
  const refusals = () => log.filter((line) => line.includes('Unable to get session info')).length;
  // The first refusal came from initialise; the minute tick asks once more and makes the count 2.
  // A refusal yields null, which must not reload the page.
  vi.advanceTimersByTime(60_000);
  await eventually(() => expect(refusals()).toBe(2));
  expect(reload).not.toHaveBeenCalled();
  await station.play({ session: { refused: false } });
  vi.advanceTimersByTime(60_000);
  await eventually(() => expect(reload).toHaveBeenCalledOnce());
  library.dispose();
  // Has to run while the intervals are still faked. Disposing must end the minute watch, or it
  // would go on asking for sessions. As afterEach disposes again, the library has to bear a second
  // call.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test.each(['/auth/sessioninfo', '/kyv.Lumeo/Register'])(
  'a server that leaves %s unanswered is reported, and its late answer still counts',
  async (request) => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
    // Taken before the spy replaces it; otherwise the mock would call itself instead of the
    // server.
    const { fetch } = globalThis;
    let answer: (() => void) | undefined;
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      if (`${url}`.endsWith(request)) {
        await new Promise<void>((resolve) => {
          answer = resolve;
        });
      }
      return fetch(url, init);
    });
    const proxy = new CorvaneServicesProxy(library);
    // No await stands between the constructor and these checks, so no reply can have arrived yet.
    // The limit is 20 seconds: at 19,999 ms nothing shows, and one more millisecond brings the
    // notice.
    vi.advanceTimersByTime(19_999);
    expect(titles()).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(titles()).toEqual(['Cannot connect to server']);
    vi.useRealTimers();
    // In the Register case the session must first come back over the network, so the held request
    // may not exist yet.
    await eventually(() => expect(answer).toBeDefined());
    answer?.();
    await eventually(() => expect(proxy.isLoaded()).toBe(true));
    expect(titles()).toEqual([]);
  },
);

test('however late the server wakes: an unconfirmed write never happens, a history given up ends', async () => {
  const proxy = await connect();
  const history = await new Promise<PointHistorySubscription>((resolve) => {
    proxy.createPointHistorySubscription([], { sampleInterval: 1000 }, resolve);
  });
  await eventually(() => expect(history.status).toBe(SubscriptionStatus.Active));
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  await station.play({ frozen: true });
  proxy.cancelPointHistorySubscription(history);
  const results: number[] = [];
  // More than the browser has connections: the last ones never leave it.
  for (let number = 0; number < 9; number++) {
    proxy.writePointData(`P${number}`, 'SP', 1, 'int4', null, null, null, ({ status }) =>
      results.push(status),
    );
  }
  vi.advanceTimersByTime(20_000);
  vi.useRealTimers();
  // Nine results mean that each write reported its failure once, although the station is still
  // frozen.
  expect(results).toEqual(Array(9).fill(1));
  await station.play({ frozen: false });
  // Whatever the server still carries out comes before this.
  await new Promise((resolve) => proxy.getAssetModel(resolve));
  const requests = (await station.play()).filter(({ topic }) => topic.startsWith('PointData'));
  // The arrays must match in length too, so a single write reaching the station late would fail
  // this. The Empty entry is the asset model request made after the thaw.
  expect(requests).toMatchObject([
    { type: 'SubscribeHistoryRequest', fields: { function: SubscribeFunction.SUBFUNC_SUBSCRIBE } },
    { type: 'SubscribeHistoryRequest', fields: { function: SubscribeFunction.SUBFUNC_CANCEL } },
    { type: 'Empty' },
  ]);
});

test('a cut connection shows how old the values are, and a write across it fails', async () => {
  const proxy = await connect();
  await station.play({ answers: { 'PointData::WritePointData::WritePointRequest': [] }, drop: true });
  const result = await new Promise((resolve) => {
    proxy.writePointData('P101', 'SP', 1, 'int4', null, null, null, resolve);
  });
  expect(result).toEqual({ status: 1 });
  expect(titles().sort()).toEqual([
    'Connection to the server has been lost',
    'SP of P101: 1 was not confirmed',
  ]);
  const details = zone.notifications().map((notice) => ko.unwrap(notice.description));
  expect(details).toContainEqual(expect.stringMatching(/^Last updated \d seconds ago/));
});

test('a computer that wakes without its connection tells the age since the evening, though late values come first', async () => {
  const proxy = await connect();
  await new Promise((resolve) => proxy.getAssetModel(resolve));
  const late = [{ type: 'SubscribeHistoryResponse' }, { drop: true, delay: 100 }];
  const answers = { 'PointData::SubscribeHistory::SubscribeHistoryRequest': late };
  await station.play({ answers });
  proxy.createPointHistorySubscription([], { sampleInterval: 1000 });
  // Without fake timers this moves Date alone, and delays keep running. The answers arrive after
  // the jump, yet the age must count from before it: 8 * 3,600,000 ms is 8 hours.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await eventually(() => expect(titles()).toEqual(['Connection to the server has been lost']));
  expect(ko.unwrap(zone.notifications()[0]?.description)).toMatch(/^Last updated 8 hours ago/);
});

test('trouble with the registration ends when the page is ready, and due tokens are fetched again', async () => {
  const proxy = await connect();
  library.publishEvent('ErrorRegistering');
  library.publishEvent('ErrorCreateSessionTimeout');
  // Each error makes a new notice and the session remembers the latest, yet the operator sees one
  // title, which Ready then has to clear.
  expect(titles()).toEqual(['Cannot connect to server']);
  library.publishEvent('Ready');
  expect(titles()).toEqual([]);

  const advised = async () =>
    (await station.play()).filter(({ topic }) => topic.startsWith('Lumeo::AdviseUser')).length;
  const before = await advised();
  await station.play({ session: { refused: true } });
  library.publishEvent('TokenRefreshRequired');
  await eventually(() => expect(titles()).toEqual(['Cannot connect to server']));
  await station.play({ session: { refused: false } });
  // The refused refresh has already scheduled its own retry after about 1000 ms, so this event
  // meets a refresh in progress and is dropped. Hence one more AdviseUser is expected, not two.
  library.publishEvent('TokenRefreshRequired');
  await eventually(() => expect(titles()).toEqual([]));
  await eventually(async () => expect(await advised()).toBe(before + 1));
  expect(proxy.isLoaded()).toBe(true);

  // While the library isn't ready, a successful refresh leaves the notice up; it goes when the
  // library becomes ready again. The pause has doubled to about 2000 ms or more by now, so the
  // last check needs its patience.
  library.isReady = false;
  library.publishEvent('ErrorAuthenticating');
  expect(titles()).toEqual(['Cannot connect to server']);
  await eventually(() => expect(titles()).toEqual([]));
});

test('a page that may not use cookies connects, and asks nobody to accept them', async () => {
  // Set after beforeEach has written its cookie. The session takes a failed read to mean that
  // there is nothing to accept.
  vi.spyOn(document, 'cookie', 'get').mockImplementation(() => {
    throw new DOMException('The document is sandboxed', 'SecurityError');
  });
  await connect();
  expect(titles()).toEqual([]);
});

test('a user who has not acknowledged the cookies is told of them once', async () => {
  // An age of 0 removes the cookie that beforeEach set.
  CookieUtils.setCookieValue(COOKIE, true, 0);
  await connect();
  expect(titles()).toEqual(['This website uses cookies']);
  zone.notifications()[0]?.actions.at(-1)?.handler?.();
  expect(titles()).toEqual([]);
  expect(CookieUtils.getCookieValue(COOKIE)).toBe('true');
});
