import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const DIST = resolve('dist');
const DIST_ADDRESS = '/station/sorvik-pelori/dist/';
const EQUIPMENT_PAGE = 'displays/sysEquipment.html';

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
/** The build puts a hash of the content into the name of every file but the pages. */
const HASHED = /-[\w-]{8}\.\w+$/;

/** The built file behind an address: the equipment page answers for every point. */
export function fileOf(path: string): string | null {
  if (path === '/station/' || path.startsWith('/station/point/')) return resolve(DIST, EQUIPMENT_PAGE);
  if (!path.startsWith(DIST_ADDRESS)) return null;
  const file = resolve(DIST, decodeURIComponent(path.slice(DIST_ADDRESS.length)));
  return file.startsWith(DIST + sep) ? file : null;
}

export async function sendFile(
  file: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const content = await readFile(file);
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
