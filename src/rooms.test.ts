import { readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';
import { expect, test } from 'vitest';

/** The application's rooms. Each uses those that stand below it, and all libraries but the chart. */
const APPLICATION = [
  ...['displaylinks', 'app', 'shapes', 'views', 'lists', 'header', 'content', 'tables', 'sections'],
  ...['elements', 'data', 'notices', 'commands', 'page', 'res'],
].map((room) => `pelori/${room}`);

/** What each library uses besides the core. */
const LIBRARIES: Readonly<Record<string, readonly string[]>> = {
  limitstrend: ['trend', 'chart'],
  trend: ['chart'],
  chart: [],
  notifications: ['services', 'primitives'],
  services: [],
  primitives: [],
  core: [],
};

const REFERENCES = [
  /\b(?:from|import)\s*\(?\s*'([^']+)'/g,
  /@import\s+"([^"]+)"/g,
  /\burl\(["']?([^"')]+)/g,
  /<!-- include (\S+) -->/g,
  /\b(?:src|href)="([^"]+)"/g,
];

function roomOf(file: string): string {
  const [, top = '', room = ''] = file.split('/');
  if (file.startsWith('displays/')) return 'displays';
  return top === 'pelori' ? `pelori/${room}` : top;
}

function mayUse(room: string, used: string): boolean {
  if (room === used || used === 'core') return true;
  if (room === 'displays') return APPLICATION.includes(used) || used in LIBRARIES;
  const place = APPLICATION.indexOf(room);
  if (place < 0) return LIBRARIES[room]?.includes(used) ?? false;
  return APPLICATION.indexOf(used) > place || (used in LIBRARIES && used !== 'chart');
}

/** The file that a reference names, or null for what lies outside the source. */
function resolveReference(name: string, from: string): string | null {
  const path = name.replace(/\?.*/, '');
  // Templates are named from the application's folder on.
  const candidates = [join(dirname(from), path), join('src/pelori', path)];
  if (path.startsWith('#hosts/')) return path.slice(1);
  if (path.startsWith('#')) candidates.unshift(join('src', path.slice(1)));
  return (
    candidates.map(normalize).find((file) => statSync(file, { throwIfNoEntry: false })?.isFile()) ?? null
  );
}

test('each room uses only what stands below it', () => {
  const files = ['src', 'displays'].flatMap((root) =>
    readdirSync(root, { recursive: true, encoding: 'utf8' })
      .map((file) => join(root, file))
      // Tests and galleries use the doubles of what lies outside.
      .filter((file) => /(?<!\.test)\.(ts|js|css|html)$/.test(file) && !/\/(gallery|generated)\//.test(file)),
  );
  const used = files.flatMap((file) => {
    const text = readFileSync(file, 'utf8');
    return REFERENCES.flatMap((reference) => [...text.matchAll(reference)]).flatMap(([, name = '']) => {
      const target = resolveReference(name, file);
      return target ? [{ file, target }] : [];
    });
  });
  expect(used.length).toBeGreaterThan(1000);
  const upwards = used.filter(({ file, target }) => !mayUse(roomOf(file), roomOf(target)));
  expect(upwards.map(({ file, target }) => `${file} uses ${target}`)).toEqual([]);
});
