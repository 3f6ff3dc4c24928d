import { Alphanumeric } from '#services/wendrel/cellDataProviders.ts';
import { Equipment, type TableContent } from '#services/wendrel/Equipment.ts';
import { Well } from '#services/wendrel/equipmentTypes.ts';
import type { Column } from '#services/wendrel/Table.ts';
import { SETTINGS } from './settings.ts';

const zones = [1, 2, 3].map((number): Column => {
  const parameters = { label: `Zone ${number}`, units: 'DegC', elementType: 'alphanumeric' };
  return { parameters, dataProvider: new Alphanumeric('PV', 180, 220) };
});
/** Its alarm and its name */
const heading = Well.content.summary.columns.slice(0, 2);
const settings = SETTINGS.filter(({ name }) => name === 'SP' || name === 'RUN');
const temperatures: TableContent = { label: 'Temperatures', type: 'parameters', columns: zones };

/** The simulated plant's ovens have neither names nor displays. */
export const Oven = new Equipment({
  summary: { label: 'Ovens', type: 'tabular', columns: [...heading, ...zones, ...settings] },
  views: [
    { name: 'detail', label: 'Detail' },
    { name: 'trend', label: 'Trend' },
  ],
  details: [{ view: 'trend', tables: [{ ...temperatures, trend: {} }] }, { tables: [temperatures] }],
});
