import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, normalize, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const DIST_ADDRESS = '/station/sorvik-pelori/dist/';
const EQUIPMENT_PAGE = 'displays/sysEquipment.html';
const MOBILE_PAGE = 'displays/sysEquipmentMobile.html';
/** Where a browser finds the mobile page, with an app that a phone's web view would bring along. */
export const MOBILE_PAGE_ADDRESS = DIST_ADDRESS + MOBILE_PAGE;
const MOBILE_APP_ADDRESS = '/station/mobileApp.js';
const MOBILE_APP = resolve('node_modules/.station/mobileApp.js');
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

/** The file of a build behind an address: the equipment page answers for every point. */
export function fileOf(path: string, dist: string): string | null {
  if (path === '/station/' || path.startsWith('/station/point/')) return resolve(dist, EQUIPMENT_PAGE);
  if (path === MOBILE_APP_ADDRESS) return MOBILE_APP;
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
  if (file.endsWith(normalize(MOBILE_PAGE))) {
    content = String(content).replace('<head>', `<head><script src="${MOBILE_APP_ADDRESS}"></script>`);
  }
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
