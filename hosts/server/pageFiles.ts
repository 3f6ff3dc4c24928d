import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { basename, extname, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const DIST_ADDRESS = '/station/sorvik-pelori/dist/';
const EQUIPMENT_PAGE = 'displays/sysEquipment.html';
const MOBILE_PAGE = 'displays/sysEquipmentMobile.html';
const MOBILE_APP = '/station/mobileApp.js';
/** The page that shows every element of the library, for whoever works on them. */
const GALLERY_ADDRESS = '/station/gallery/';
/** An operator station around the displays, which it finds below its own address, whatever their letter case. */
const CONSOLE_ADDRESS = '/station/console/';
const STATION_PAGES: Readonly<Record<string, string>> = {
  'sysequipment.htm': EQUIPMENT_PAGE,
  'sysdisplaylinks.htm': 'displays/sysDisplayLinks.html',
};
/** Short addresses, and where they lead. */
const REDIRECTIONS: Readonly<Record<string, string>> = {
  '/station/mobile': DIST_ADDRESS + MOBILE_PAGE,
  '/station/console': CONSOLE_ADDRESS,
  '/station/displaylinks': `${CONSOLE_ADDRESS}?touchpanel`,
};

const TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.htm': 'text/html; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
  '.xml': 'text/xml; charset=utf-8',
};
/** What the README advises, so that whoever changes the displays sees what it forbids. */
const SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self' 'unsafe-eval' 'unsafe-inline'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data:",
  'worker-src data:',
  "frame-ancestors 'self'",
].join('; ');
const COMPRESSED = new Set(['.ico', '.png', '.woff2']);
/** What has the hash of its content in its name never changes. */
const HASHED = /-[\w-]{8}\.\w+$/;

/** Where a short address leads. */
export function redirectionOf(path: string): string | undefined {
  return REDIRECTIONS[path];
}

/**
 * The file of a build behind an address: the equipment page answers for every point.
 * @param tools the folder of what is served besides the displays
 */
export function fileOf(path: string, dist: string, tools: string): string | null {
  if (path === '/station/' || path.startsWith('/station/point/')) return resolve(dist, EQUIPMENT_PAGE);
  if (path === MOBILE_APP) return resolve(tools, basename(path));
  const stationPage = stationPageOf(path);
  if (stationPage) return resolve(dist, stationPage);
  if (path === GALLERY_ADDRESS || path === CONSOLE_ADDRESS) {
    return resolve(tools, basename(path), 'index.html');
  }
  return (
    fileBelow(path, DIST_ADDRESS, resolve(dist)) ??
    fileBelow(path, GALLERY_ADDRESS, resolve(tools, 'gallery')) ??
    fileBelow(path, CONSOLE_ADDRESS, resolve(tools, 'console'))
  );
}

function stationPageOf(path: string): string | undefined {
  return path.startsWith(CONSOLE_ADDRESS) ? STATION_PAGES[basename(path).toLowerCase()] : undefined;
}

/** What gives a page its host, before any script of its own runs. */
function hostScriptOf(path: string): string {
  if (path === DIST_ADDRESS + MOBILE_PAGE) return `<script src="${MOBILE_APP}"></script>`;
  return stationPageOf(path) ? '<script>parent.station?.enter(window)</script>' : '';
}

function fileBelow(path: string, address: string, folder: string): string | null {
  if (!path.startsWith(address)) return null;
  const file = resolve(folder, decodeURIComponent(path.slice(address.length)));
  return file.startsWith(folder + sep) ? file : null;
}

export async function sendFile(
  file: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  let content: Buffer | string = await readFile(file);
  const hostScript = hostScriptOf(new URL(request.url ?? '/', 'http://localhost').pathname);
  if (hostScript) content = String(content).replace('<head>', `<head>${hostScript}`);
  const kind = extname(file);
  const compress = !COMPRESSED.has(kind) && /\bgzip\b/.test(String(request.headers['accept-encoding']));
  response.writeHead(200, {
    'Content-Type': TYPES[kind] ?? 'application/octet-stream',
    'Content-Security-Policy': SECURITY_POLICY,
    'Cache-Control': HASHED.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
    Vary: 'Accept-Encoding',
    ...(compress && { 'Content-Encoding': 'gzip' }),
  });
  response.end(compress ? await promisify(gzip)(content) : content);
}
