/*
 * Drives one attached SessionSupervision through the life of a login session, with mocked replies,
 * a fake clock and a second channel that plays another page. Warnings are read from a notification
 * zone, departures from a spy on the external navigation, and messages to other pages from a list.
 * The supervision is shared by the tests, so its state carries over; a check that is answered with
 * a time opens it again. Each test sets the reply first and then asks or lets time pass.
 */
import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest';
import { PageStation } from '#hosts/server/PageStation.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { NavigateExternal } from '#pelori/commands/NavigateExternal.ts';
import { NavigationProvider } from '#pelori/commands/NavigationProvider.ts';
import type { Notice } from '#pelori/notices/Notice.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';
import { bus } from '#pelori/page/Bus.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { SessionSupervision } from './SessionSupervision.ts';

const { sessionRefreshUrl, sessionStatusUrl, logoutUrl } = EquipmentAppOptions;
const DAY_S = 86_400;

/** Another page of the origin: a channel object of its own. */
const otherPage = new BroadcastChannel('pelori');
const heard: string[] = [];
// A channel object doesn't hear what it posts itself, so the list holds what the supervision sends
// and not what tell posts.
otherPage.onmessage = ({ data }) => heard.push(data.topic);
const tell = (topic: string) => otherPage.postMessage({ topic, message: { time: Date.now() } });

const zone = new NotificationZoneViewModel();
const session = new SessionSupervision();
session.attach();
NavigateExternal.initialise();

let requests: unknown[];
let timeToExpiration: unknown;
let leave: Mock;

beforeEach(() => {
  // Channel messages aren't timers and still arrive in real time, which is why the tests wait for
  // them with vi.waitFor.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // Emptied in place, because the channel's handler keeps pushing to this same array.
  heard.length = 0;
  requests = [];
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    requests.push(url);
    // Read at each request, so a test can change the time left between two questions.
    return Response.json({ timeToExpiration });
  });
  leave = vi.spyOn(NavigationProvider, 'onExternalNavigation').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The async variant lets promises settle between timers, so a check that a timer starts can get
 * its reply and set the next timers.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('an idle operator is warned two minutes before the end, and stays by saying so', async () => {
  timeToExpiration = 600;
  await session.refresh();
  expect(requests).toEqual([sessionRefreshUrl, sessionStatusUrl]);
  await vi.waitFor(() => expect(heard).toEqual(['browser.sessionChanged']), 10_000);

  // With 600 s left and a warning 120 s ahead, the warning is due at 480 s: nothing at 479, shown
  // one second later. After 75 s more, 45 of the 120 are left.
  await pass(479);
  expect(zone.notifications()).toEqual([]);
  await pass(1);
  const [warning] = zone.notifications() as [Notice & { description: () => string }];
  expect(warning.description()).toContain('in 2 minutes');
  await pass(75);
  expect(warning.description()).toContain('in 45 seconds');

  warning.actions.find(({ name }) => name === 'continue')?.handler?.();
  await vi.waitFor(() => expect(zone.notifications()).toEqual([]), 10_000);
  expect(requests).toHaveLength(4);
  // The extension replaces both timers. The old check was due at 602 s, about 47 s after this
  // click; the new one comes 600 + 2 s after it.
  await pass(601);
  expect(requests).toHaveLength(4);
  await pass(1);
  expect(requests).toHaveLength(5);
  expect(leave).not.toHaveBeenCalled();
});

// Both are inside the warning time, so the warning delay is cut to 0. The next check comes 2 s
// after the expiry: 60 + 2 = 62, and -5 counts as 0, which gives 2.
test.each([
  { name: 'little time left', reply: 60, checksAfter: 62 },
  { name: 'no time left', reply: -5, checksAfter: 2 },
])('$name: warns at once and checks again', async ({ reply, checksAfter }) => {
  timeToExpiration = reply;
  await session.check();
  await pass(0);
  expect(zone.notifications()).toHaveLength(1);
  await pass(checksAfter - 1);
  expect(requests).toHaveLength(1);
  await pass(1);
  expect(requests).toHaveLength(2);
});

test('nobody is warned of the end that a session had before it was extended', async () => {
  timeToExpiration = 600;
  // The checks at 0, 300 and 600 s would warn at 480, 780 and 1080 s. Each check clears the
  // warning before it, and the loop ends at 900 s.
  for (let extension = 0; extension < 3; extension++) {
    await session.check();
    await pass(300);
  }
  expect(zone.notifications()).toEqual([]);
});

test('a session that outlasts the timers is checked now and then, without a warning', async () => {
  // 60 days are 5,184,000,000 ms, more than the 2,147,483,647 a timer takes. The check is cut to
  // that limit, about 24.9 days, so it falls between day 24 and day 25; the warning isn't set at
  // all.
  timeToExpiration = 60 * DAY_S;
  await session.check();
  await pass(24 * DAY_S);
  expect(requests).toHaveLength(1);
  await pass(DAY_S);
  expect(requests).toHaveLength(2);
  expect(zone.notifications()).toEqual([]);
});

// A time as text isn't converted: check accepts a number and throws for anything else. The failure
// goes over the bus as an expired session, which tells the other pages and leaves this one.
test.each([
  { name: 'a refused session', reply: () => Response.json({}, { status: 401 }) },
  { name: 'a page in place of JSON', reply: () => new Response('<html>') },
  { name: 'a time as text', reply: () => Response.json({ timeToExpiration: '600' }) },
])('$name ends the session in every page', async ({ reply }) => {
  vi.mocked(fetch).mockImplementation(async () => reply());
  await session.check();
  expect(leave).toHaveBeenCalledWith(logoutUrl);
  await vi.waitFor(() => expect(heard).toEqual(['browser.sessionExpired']), 10_000);
});

test.each([
  { name: 'a lost connection', reply: () => Promise.reject(new TypeError('Failed to fetch')) },
  { name: 'a gateway without its server', reply: async () => new Response('Busy', { status: 502 }) },
  { name: 'a gateway that waited too long', reply: async () => new Response('', { status: 504 }) },
])('$name ends no session: the page stays and asks again', async ({ reply }) => {
  timeToExpiration = 600;
  // This one reply replaces the mock that records requests, so the failed refresh isn't in the
  // list and the status question after 10 s is its first entry.
  vi.mocked(fetch).mockImplementationOnce(reply);
  await session.refresh();
  expect(leave).not.toHaveBeenCalled();
  await pass(10);
  expect(requests).toEqual([sessionStatusUrl]);
  expect(heard).toEqual([]);
});

test('a session service that hangs gets one request, which is given up', async () => {
  timeToExpiration = 600;
  const givenUp = new AbortController();
  // The signal is one the test can abort by hand, because the fake timers don't drive
  // AbortSignal.timeout.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(givenUp.signal);
  const answer = vi.mocked(fetch).getMockImplementation();
  vi.mocked(fetch).mockImplementation(
    (url, init) =>
      new Promise((_, reject) => {
        requests.push(url);
        init?.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      }),
  );
  // The three calls share one promise. It is dropped once it settles, so the refresh after the
  // abort sends a new request.
  const clicks = [session.refresh(), session.refresh(), session.refresh()];
  expect(requests).toEqual([sessionRefreshUrl]);
  givenUp.abort();
  await Promise.all(clicks);
  if (answer) vi.mocked(fetch).mockImplementation(answer);
  await session.refresh();
  expect(requests).toEqual([sessionRefreshUrl, sessionRefreshUrl, sessionStatusUrl]);
  expect(leave).not.toHaveBeenCalled();
});

test('of two answers that overtake each other, the one to the later question counts', async () => {
  const answers: ((reply: Response) => void)[] = [];
  vi.mocked(fetch).mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const checks = [session.check(), session.check()];
  answers[1]?.(Response.json({ timeToExpiration: 600 }));
  await checks[1];
  // Five seconds would warn at once, but this answer belongs to the earlier check, whose number is
  // no longer the latest. Passing 0 s would run such a warning's timer.
  answers[0]?.(Response.json({ timeToExpiration: 5 }));
  await checks[0];
  await pass(0);
  expect(zone.notifications()).toEqual([]);
});

test('a session that is sent on to another place to sign in has ended', async () => {
  // Gives back the browser's own fetch, so the check really asks the station started below.
  vi.mocked(fetch).mockRestore();
  const station = await PageStation.start();
  await station.play({ session: { signInPage: 'http://localhost:1/' } });
  EquipmentAppOptions.sessionStatusUrl = `${station.url}/station/auth/sessionstatus`;
  await session.check();
  expect(leave).toHaveBeenCalledWith(logoutUrl);
  await vi.waitFor(() => expect(heard).toContain('browser.sessionExpired'), 10_000);
  EquipmentAppOptions.sessionStatusUrl = sessionStatusUrl;
  await station.stop();
});

test('follows the other pages and tells them nothing in return', async () => {
  timeToExpiration = 600;
  // Answered with a check and no message: if pages replied to each other's change, they would go
  // on checking for ever.
  tell('browser.sessionChanged');
  await vi.waitFor(() => expect(requests).toEqual([sessionStatusUrl]), 10_000);
  tell('browser.logout');
  await vi.waitFor(() => expect(leave).toHaveBeenCalledTimes(1), 10_000);
  tell('browser.sessionExpired');
  await vi.waitFor(() => expect(leave).toHaveBeenCalledTimes(2), 10_000);
  expect(heard).toEqual([]);

  // A logout of this page's own is the one that is passed on to the others.
  bus.publish('command.logout');
  expect(leave).toHaveBeenCalledTimes(3);
  await vi.waitFor(() => expect(heard).toEqual(['browser.logout']), 10_000);
});

test('the station opens the logout page once for all its windows, until there is a new session', async () => {
  const station = new StationDouble().install();
  timeToExpiration = 60;
  await session.check();
  await pass(0);
  expect(zone.notifications()).toHaveLength(1);
  vi.mocked(fetch).mockClear();
  try {
    vi.mocked(fetch).mockImplementation(async () => Response.json({}, { status: 401 }));
    tell('browser.logout');
    // The logout arrives first and ends the session here, which hides the warning. The check that
    // follows is refused, but a session that has already ended doesn't expire a second time.
    tell('browser.sessionChanged');
    await vi.waitFor(() => expect(fetch).toHaveBeenCalledOnce(), 10_000);
    expect(zone.notifications()).toEqual([]);
    await session.refresh();
    expect(leave).not.toHaveBeenCalled();
    vi.mocked(fetch).mockImplementation(async () => Response.json({ timeToExpiration: 600 }));
    // An answer with a time opens the session again, so it can expire once more. The first refused
    // click does that and ends it; the other two find it ended.
    await session.check();
    vi.mocked(fetch).mockImplementation(async () => Response.json({}, { status: 401 }));
    for (let click = 0; click < 3; click++) await session.refresh();
    expect(leave).toHaveBeenCalledOnce();
  } finally {
    station.remove();
  }
});

test.each(['refresh', 'check'] as const)(
  'in the station, a %s answered after the logout opens no session again',
  async (question) => {
    const station = new StationDouble().install();
    timeToExpiration = 600;
    await session.check();
    timeToExpiration = 60;
    // The question is open when the logout ends the session. A refresh then sees that the state
    // has changed and asks no further; a check finds its number outdated. Otherwise the 60 s would
    // bring a warning at once.
    const answered = session[question]();
    bus.publish('command.logout');
    await answered;
    await pass(700);
    expect(zone.notifications()).toEqual([]);
    station.remove();
  },
);

test('what a closing page breaks off ends nobody’s session', async () => {
  vi.mocked(fetch).mockImplementation(() => Response.error().json());
  // Not attached, yet an expiry would still reach the attached supervision over the shared bus and
  // be seen as a departure. Being disposed is what keeps the failures quiet.
  const closing = new SessionSupervision();
  closing.dispose();
  await closing.refresh();
  await closing.check();
  expect(leave).not.toHaveBeenCalled();
});

test.each([{ manageSession: false }, { sessionRefreshUrl: null }])(
  '%o: nothing is asked',
  async (options) => {
    const { manageSession } = EquipmentAppOptions;
    Object.assign(EquipmentAppOptions, options);
    await session.refresh();
    expect(requests).toEqual([]);
    // Both options are put back whichever was changed, since the supervision reads them anew at
    // each call.
    Object.assign(EquipmentAppOptions, { manageSession, sessionRefreshUrl });
  },
);
