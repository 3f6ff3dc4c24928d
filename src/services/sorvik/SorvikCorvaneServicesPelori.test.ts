import { expect, test } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import SorvikCorvaneServicesPelori from './SorvikCorvaneServicesPelori.ts';

test('disposal destroys the cursors while the relay still works', () => {
  const station = new StationDouble().install();
  const library = new SorvikCorvaneServicesPelori();
  library.register(null);
  library.tableCursorService?.createTableCursor('WELLS', '{}', '{}', 0, 20).subscribe();
  station.relay.reply(AnyUtils.packAny('kyv.CursorUpdate', CursorUpdate.encode({ cursorId: 'c1' })));
  library.dispose();
  expect(station.relay.requests.map(({ topic }) => topic)).toEqual([
    'EquipmentManager::CreateTableCursor::CreateCursorRequest',
    'EquipmentManager::DestroyCursor::DestroyCursorRequest',
  ]);
  library.viewDefinitionService?.dispose();
  station.remove();
});
