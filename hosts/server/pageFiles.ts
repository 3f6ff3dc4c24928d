import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { basename, extname, normalize, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const DIST_ADDRESS = '/station/sorvik-pelori/dist/';
const EQUIPMENT_PAGE = 'displays/sysEquipment.html';
/** Pages that need more than a browser around them, by their short addresses, and the scripts that play their hosts. */
const HOSTED_PAGES: Readonly<Record<string, { page: string; host: string }>> = {
  '/station/mobile': { page: 'displays/sysEquipmentMobile.html', host: '/station/mobileApp.js' },
  '/station/displaylinks': { page: 'displays/sysDisplayLinks.html', host: '/station/touchPanel.js' },
};
const HOSTS = Object.values(HOSTED_PAGES).map(({ host }) => host);
/** The page that shows every element of the library, for whoever works on them. */
const GALLERY_ADDRESS = '/station/gallery/';
const GALLERY = resolve('node_modules/.station/gallery');

const TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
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
const COMPRESSED = new Set(['.ico', '.png', '.woff2']);
/** What has the hash of its content in its name never changes. */
const HASHED = /-[\w-]{8}\.\w+$/;

/** Where a hosted page lies: it finds its files from there. */
export function hostedPageAddress(path: string): string | null {
  const hosted = HOSTED_PAGES[path];
  return hosted ? DIST_ADDRESS + hosted.page : null;
}

/** The file of a build behind an address: the equipment page answers for every point. */
export function fileOf(path: string, dist: string): string | null {
  if (path === '/station/' || path.startsWith('/station/point/')) return resolve(dist, EQUIPMENT_PAGE);
  if (HOSTS.includes(path)) return resolve('node_modules/.station', basename(path));
  if (path === GALLERY_ADDRESS) return resolve(GALLERY, 'index.html');
  return fileBelow(path, DIST_ADDRESS, resolve(dist)) ?? fileBelow(path, GALLERY_ADDRESS, GALLERY);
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
  const hosted = Object.values(HOSTED_PAGES).find(({ page }) => file.endsWith(normalize(page)));
  if (hosted) content = String(content).replace('<head>', `<head><script src="${hosted.host}"></script>`);
  const kind = extname(file);
  const compress = !COMPRESSED.has(kind) && /\bgzip\b/.test(String(request.headers['accept-encoding']));
  response.writeHead(200, {
    'Content-Type': TYPES[kind] ?? 'application/octet-stream',
    'Cache-Control': HASHED.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
    Vary: 'Accept-Encoding',
    ...(compress && { 'Content-Encoding': 'gzip' }),
  });
  response.end(compress ? await promisify(gzip)(content) : content);
}
