import { utimesSync, writeFileSync } from 'node:fs';
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { MessageType } from '#services/wire/MessageType.ts';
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

const pump = { state: { opening: 5 } };

/** Puts a schema with this field number in the place of the one before. */
function putSchema(field: number): void {
  const schema = `${folder}/proto/Pumps.proto`;
  writeFileSync(
    schema,
    `syntax = "proto3";
    package kyv;
    message Pump { message State { uint32 opening = ${field}; } State state = 1; }
    message Valve { message State { string text = 1; } State state = 1; }`,
  );
  utimesSync(schema, 0, 0);
}

async function encode(): Promise<number[]> {
  const address = `${folder}/generated/Pumps.js?${performance.now()}`;
  const { Pump } = (await import(address)) as { Pump: MessageType<Pump> };
  return [...Pump.encode(pump)];
}

test('the wire follows the schema of a server, though its file is old and its inner types share a name', async () => {
  for (const field of [1, 7]) {
    putSchema(field);
    await generateWire(folder);
    expect(await encode()).toEqual([10, 2, field << 3, 5]);
  }
});

test('the wire follows schemas that are exchanged and put back while it is generated', async () => {
  putSchema(2);
  const running = generateWire(folder);
  putSchema(3);
  await running;
  expect(await encode()).toEqual([10, 2, 3 << 3, 5]);
  putSchema(2);
  await generateWire(folder);
  expect(await encode()).toEqual([10, 2, 2 << 3, 5]);
});
