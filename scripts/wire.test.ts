import { mkdir, mkdtemp, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { generateWire } from './wire.js';

interface Pump {
  state: { opening: number };
}

let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'wire-'));
  await mkdir(`${folder}/proto`);
  await symlink(resolve('node_modules'), `${folder}/node_modules`);
  await writeFile(
    `${folder}/MessageType.ts`,
    `export * from '${resolve('src/services/wire/MessageType.ts')}';`,
  );
});
afterAll(() => rm(folder, { recursive: true, force: true }));

/** Puts a schema with this field number in the place of the one before. */
async function encodeBy(field: number, pump: Fields<Pump>): Promise<number[]> {
  const schema = `${folder}/proto/Pumps.proto`;
  await writeFile(
    schema,
    `syntax = "proto3";
    package kyv;
    message Pump { message State { uint32 opening = ${field}; } State state = 1; }
    message Valve { message State { string text = 1; } State state = 1; }`,
  );
  await utimes(schema, 0, 0);
  await generateWire(folder);
  const { Pump } = (await import(`${folder}/generated/Pumps.js?${field}`)) as { Pump: MessageType<Pump> };
  return [...Pump.encode(pump)];
}

test('the wire follows the schema of a server, though its file is old and its inner types share a name', async () => {
  const pump = { state: { opening: 5 } };
  expect(await encodeBy(1, pump)).toEqual([10, 2, 1 << 3, 5]);
  expect(await encodeBy(7, pump)).toEqual([10, 2, 7 << 3, 5]);
});
