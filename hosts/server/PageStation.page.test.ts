/*
 * Runs the page's library against a real station server, from connecting to the reading back of
 * its requests. The same view is asked for three times: the plant answers first, then a scripted
 * message, then a scripted alert. The order matters, since a scripted topic stays scripted and the
 * final count covers all three.
 */
import { EMPTY, filter, firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import { PageStation } from './PageStation.ts';

const VIEW = 'EquipmentManager::GetViewDefinition::ViewDefOptions';

const silent = { debug() {}, info() {}, warn() {}, error() {}, exception() {} };

test('a page reaches the plant, scripts the server and reads what it was asked', async () => {
  const station = await PageStation.start();
  const library = new GRPCWebCorvaneServicesPelori();
  const sessionInfo = await (await fetch(`${station.url}/station/auth/sessioninfo`)).json();
  library.register(silent, { url: `${station.url}/station/data`, sessionInfo });
  await firstValueFrom(library.events.pipe(filter(({ message }) => message === 'Ready')));
  // Without a view service, `EMPTY` makes the promise reject instead of waiting forever.
  const view = () => firstValueFrom(library.viewDefinitionService?.getViewDefinition('{}', '{}') ?? EMPTY);
  expect(JSON.parse((await view()).def).viewContext.pointName).toBe('$ASSETMODEL');

  // Given as a record, `def` is turned into JSON text by the server, which is what the page then
  // receives.
  const def = { viewContext: {}, pageParts: [] };
  await station.play({ answers: { [VIEW]: [{ type: 'ViewDefinition', fields: { id: 'Scripted', def } }] } });
  expect(await view()).toEqual({ id: 'Scripted', def: JSON.stringify(def) });
  await station.play({ answers: { [VIEW]: [{ alert: 'No such view' }] } });
  await expect(view()).rejects.toThrow('No such view');

  const asked = (await station.play()).filter(({ topic }) => topic === VIEW);
  expect(asked).toHaveLength(3);
  expect(asked[0]).toMatchObject({ type: 'ViewDefOptions', fields: { context: '{}' } });
  // The message name is looked up while the script is being taken, so `play` itself fails, before
  // any request is made.
  await expect(station.play({ answers: { [VIEW]: [{ type: 'Nonsense' }] } })).rejects.toThrow(
    'no message Nonsense',
  );
  library.viewDefinitionService?.dispose();
  library.dispose();
  await station.stop();
});
