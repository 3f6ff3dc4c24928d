import { Link, StaticAlphanumeric } from '#services/wendrel/cellDataProviders.ts';
import type { EquipmentServices } from '#services/wendrel/EquipmentServices.ts';
import type { Plugin } from '#services/wendrel/Plugin.ts';
import { Table } from '#services/wendrel/Table.ts';
import { TableCursor } from '#services/wendrel/TableCursor.ts';
import { listRows } from './pointListHandlers.ts';

/** The part of a view from which a page takes the lists that it offers: behind an icon come the list and its asset. */
export function listMenu(
  simulated: EquipmentServices,
  plugin: Plugin,
): Record<string, unknown> & { type: string } {
  const asset = new StaticAlphanumeric('', 'Assets');
  const table = new Table(
    'List',
    'tabular',
    [
      { parameters: { elementType: 'alphanumeric' }, dataProvider: asset },
      { parameters: { elementType: 'link' }, dataProvider: new Link() },
      { parameters: { elementType: 'alphanumeric' }, dataProvider: asset },
    ],
    listRows,
  );
  simulated.tableCursors.set(table.tableId, new TableCursor(table, plugin));
  return { ...table.definition, type: 'tabular', visualization: 'menu', filterable: false };
}
