import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { writeFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { type Browser, type CDPSession, chromium } from 'playwright';
import { NEVER } from 'rxjs';
import { StationServer } from '#hosts/server/StationServer.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { AdviseUser, Capsule, CrtType, Entity } from '#services/wire/generated/Lumeo.js';
import { type BenchContext, median, type Ratio } from './compare.ts';

/** Measured at 4.1 to 4.4: most of the difference is reading the scripts and binding the page. */
const START_LIMIT = 5;
/** In kB. */
const SCRIPT_LIMIT = 170;
const ROUNDS = 15;
const REQUEST_STARTS = 'http.server.request.start';
const DISPLAYS = '/station/sorvik-pelori/dist/displays';
const PAGE = `${DISPLAYS}/sysEquipment.html`;
const BARE_PAGE = `${DISPLAYS}/bare.html`;
/** What the application asks for first once it is ready. */
const FIRST_REQUEST = 'PointData::GetAssetModel::Empty';

/** Goes on once the browser has started a process for the new page, which takes longer than all that is measured. */
const LAUNCH_PAGE =
  '<!doctype html><script>setTimeout(() => location.replace(location.hash.slice(1)), 300)</script>';

/** From the navigation to the first request of a ready page, and what the page loads to show its first display. */
export default async function start({ dist, chromium: executablePath }: BenchContext): Promise<Ratio[]> {
  await writeFile(`${dist}/displays/bare.html`, barePage());
  await writeFile(`${dist}/displays/launch.html`, LAUNCH_PAGE);
  const server = await StationServer.start({ port: 0, dist });
  const browser = await chromium.launch({ executablePath });
  try {
    const session = await browser.newBrowserCDPSession();
    const ratios: number[] = [];
    for (let round = -2; round < ROUNDS; round++) {
      const times: Record<string, number> = {};
      // Who goes first may find a busier machine.
      for (const address of round % 2 === 0 ? [PAGE, BARE_PAGE] : [BARE_PAGE, PAGE]) {
        times[address] = await timeToReady(session, server, address);
      }
      if (round >= 0) ratios.push(Number(times[PAGE]) / Number(times[BARE_PAGE]));
    }
    return [
      {
        name: 'start on a cold cache / the same requests by hand',
        limit: START_LIMIT,
        ratio: median(ratios),
      },
      {
        name: 'kB of compressed script for the first display',
        limit: SCRIPT_LIMIT,
        ratio: await scriptSize(browser, server),
      },
    ];
  } finally {
    await browser.close();
    await server.stop();
  }
}

/**
 * From the request for the page to the first one of the ready page. Nobody is attached to the page meanwhile: a
 * debugger makes every request of a large script slower. Its browser context is new, so the cache is empty.
 */
async function timeToReady(browser: CDPSession, server: StationServer, address: string): Promise<number> {
  const ready = new Promise<number>((resolve) => {
    server.answer(FIRST_REQUEST, () => {
      resolve(performance.now());
      return NEVER;
    });
  });
  let begin = Number.NaN;
  const onRequest = (message: unknown) => {
    if ((message as { request: IncomingMessage }).request.url === address) begin = performance.now();
  };
  subscribe(REQUEST_STARTS, onRequest);
  const { browserContextId } = await browser.send('Target.createBrowserContext');
  await browser.send('Target.createTarget', {
    url: `${server.url}${DISPLAYS}/launch.html#${address}`,
    browserContextId,
  });
  const end = await ready;
  unsubscribe(REQUEST_STARTS, onRequest);
  await browser.send('Target.disposeBrowserContext', { browserContextId });
  return end - begin;
}

async function scriptSize(browser: Browser, server: StationServer): Promise<number> {
  const page = await browser.newPage();
  const sizes: Promise<number>[] = [];
  page.on('requestfinished', (request) => {
    if (new URL(request.url()).pathname.endsWith('.js')) {
      sizes.push(request.sizes().then(({ responseBodySize }) => responseBodySize));
    }
  });
  await page.goto(`${server.url}/station/`);
  await page.waitForFunction(() => document.title !== 'Equipment');
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000;
}

/** Registers and advises the user as the application does, with messages that were encoded beforehand. */
function barePage(): string {
  const uuid = new Uint8Array(16).fill(0xee);
  const capsule = (reqno: string, topic: string, value: Uint8Array) =>
    Capsule.encode({
      operation: 1,
      target: 1,
      id: { uuid },
      reqno,
      topic,
      payload: AnyUtils.packAny('kyv.X', value),
    });
  const tokens = AdviseUser.encode({ accessToken: 'x'.repeat(100), idToken: 'x'.repeat(100) });
  const messages = {
    register: Entity.encode({
      consumerClaims: { sessionAnchor: true, sessionId: { uuid }, crtType: CrtType.MOBILE },
    }),
    advise: capsule('1', 'Lumeo::AdviseUser::AdviseUser', tokens),
    first: capsule('2', FIRST_REQUEST, new Uint8Array()),
  };
  const bytes = Object.entries(messages).map(([name, message]) => `${name} = [${Array.from(message)}]`);
  return `<!doctype html><title>Bare</title><script type="module">
    const ${bytes.join(', ')};
    const headers = { 'Content-Type': 'application/grpc-web+proto', 'X-Grpc-Web': '1' };
    const call = (method, message) => fetch('/station/data/kyv.Lumeo/' + method, {
      method: 'POST', headers, body: new Uint8Array([0, 0, 0, message.length >> 8, message.length & 255, ...message]),
    });
    fetch('/station/auth/sessionrefresh').then(() => fetch('/station/auth/sessionstatus'));
    await (await fetch('/station/auth/sessioninfo')).json();
    const reply = new Uint8Array(await (await call('Register', register)).arrayBuffer());
    // The page's id ends the first message of the reply.
    const id = [...reply.subarray(5, 5 + reply[4])].slice(-18);
    const signed = (message) => {
      const at = message.findIndex((byte, index) => byte === 0xee && message[index + 15] === 0xee);
      return message.toSpliced(at, 16, ...id.slice(2));
    };
    const replies = call('Recv', id);
    call('SendOne', signed(advise));
    await (await replies).body.getReader().read();
    call('SendOne', signed(first));
  </script>`;
}
