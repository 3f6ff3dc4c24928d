/*
 * Checks the station server over HTTP, with a fresh one for each test: how long a session lives,
 * where addresses lead and who may script it. Tests change the session through `play` on the
 * server object, which works although the server takes no scripts by HTTP. Only the table of
 * addresses calls `fileOf` directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import { fileOf } from './pageFiles.ts';
import { StationServer } from './StationServer.ts';

let server: StationServer;
beforeEach(async () => {
  // Port 0 takes any free port, so the address has to be read from `server.url`.
  server = await StationServer.start({ port: 0 });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.stop();
});

const get = (path: string, init?: RequestInit): Promise<Response> => fetch(server.url + path, init);

test('a session lasts as long as it is refreshed', async () => {
  server.play({ session: { life: 100 } });
  const info = await (await get('/station/auth/sessioninfo')).json();
  expect(StrUtils.decodeJwt(info.accessToken)).toMatchObject({ sub: 'operator' });
  // Only `Date` is faked, because the requests still need real timers. The clock now stands still:
  // 60 of 100 seconds are gone and 40 remain, and a fraction of a second already spent is rounded
  // up.
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] });
  expect(await (await get('/station/auth/sessionstatus')).json()).toEqual({ timeToExpiration: 40 });
  expect((await get('/station/auth/sessionrefresh')).status).toBe(200);
  expect(await (await get('/station/auth/sessionstatus')).json()).toEqual({ timeToExpiration: 100 });
  // One second past the refreshed life of 100, so neither asking nor refreshing revives the
  // session.
  vi.setSystemTime(Date.now() + 101_000);
  for (const path of ['sessionstatus', 'sessionrefresh']) {
    expect((await get(`/station/auth/${path}`)).status).toBe(401);
  }
});

test('logging out and a refused session leave no session', async () => {
  expect(await (await get('/station/auth/logout')).text()).toContain('You are logged out.');
  expect((await get('/station/auth/sessionstatus')).status).toBe(401);
  server.play({ session: { refused: true } });
  // Asking for the session info normally logs in anew, even after a logout; refusal prevents that.
  expect((await get('/station/auth/sessioninfo')).status).toBe(401);
});

test.each([
  ['/station/', 'displays/sysEquipment.html'],
  ['/station/point/A%20B%2FC', 'displays/sysEquipment.html'],
  ['/station/sorvik-pelori/dist/pelori/a%20b.js', 'pelori/a b.js'],
  ['/station/sorvik-pelori/dist/..%2Fpackage.json', undefined],
  ['/package.json', undefined],
])('%s is the file %s', (address, file) => {
  // An encoded slash is decoded only after the prefix is cut off, so `..%2F` leads out of the
  // folder and gives null, which `?.` turns into undefined.
  expect(fileOf(address, 'dist', 'tools')?.split('/dist/')[1]).toBe(file);
});

test('a short address keeps its query', async () => {
  const { headers } = await get('/station/displaylinks?debuglevel=35', { redirect: 'manual' });
  // The target already has a query, so the question mark of the second becomes an ampersand.
  expect(headers.get('location')).toBe('/station/console/?touchpanel&debuglevel=35');
});

test('nobody scripts a server that was not started for that', async () => {
  const reply = await get('/station/script', { method: 'POST', body: '{"session":{"refused":true}}' });
  expect(reply.status).toBe(404);
  expect(reply.headers.has('access-control-allow-origin')).toBe(false);
  expect((await get('/station/auth/sessioninfo')).status).toBe(200);
});
