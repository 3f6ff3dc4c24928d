import { expect, test } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import {
  DeletePointListRequest,
  PointListDeleted,
  PointListRenamed,
  PointListUpdate,
  UpdatePointListRequest,
} from '#services/wire/generated/EquipmentServices.js';
import { ListService } from './ListService.ts';

test('makes, renames and deletes a list', () => {
  const bus = new BusDouble();
  const service = new ListService(bus);
  const answers: unknown[] = [];
  service.updatePointList(null, '$LISTS', 'My Day', ['P1', 'P2']).subscribe((tag) => answers.push(tag));
  const update = bus.last('EquipmentManager::UpdatePointList::UpdatePointListRequest');
  expect(update.read(UpdatePointListRequest)).toEqual({
    tag: '',
    asset: '$LISTS',
    description: 'My Day',
    points: ['P1', 'P2'],
  });
  update.reply(PointListUpdate, { tagUpdate: 'L1' });
  service.renamePointList('L1', 'My Week').subscribe((tag) => answers.push(tag));
  bus
    .last('EquipmentManager::RenamePointList::RenamePointListRequest')
    .reply(PointListRenamed, { tag: 'L1' });
  service.deletePointList('L1').subscribe((deleted) => answers.push(deleted));
  const deletion = bus.last('EquipmentManager::DeletePointList::DeletePointListRequest');
  expect(deletion.read(DeletePointListRequest)).toEqual({ tag: 'L1' });
  deletion.reply(PointListDeleted, {});
  expect(answers).toEqual(['L1', 'L1', false]);
});
