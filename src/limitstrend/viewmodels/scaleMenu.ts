import type { MenuEntry } from './MenuEntry.ts';

export const ScaleIDs = {
  ScaleMode_Single: 0,
  ScaleMode_Individual_EU: 1,
  ScaleMode_Individual_Perc: 2,
  ScaleAction_Single_Auto: 3,
  ScaleAction_Single_PointRange: 4,
  ScaleAction_Single_Revert: 5,
  ScaleAction_Individual_Auto_All: 6,
  ScaleAction_Individual_Auto_Selected: 7,
  ScaleAction_Individual_Stack_All: 8,
  ScaleAction_Individual_PointRange_All: 9,
  ScaleAction_Individual_PointRange_Selected: 10,
  ScaleAction_Individual_Revert: 11,
} as const;
export type ScaleIDs = (typeof ScaleIDs)[keyof typeof ScaleIDs];

export interface ScaleEntry extends MenuEntry {
  /** For the button that opens the menu. */
  labelShort: string;
}

const MODES = [
  { label: 'Single scale', labelShort: 'Single scale' },
  { label: 'Individual scales in EU', labelShort: 'Individual scales' },
  { label: 'Individual scales in %', labelShort: 'Individual scales', hasSectionSeparator: true },
];

/** What can be done in each mode, from the id with which its actions begin. */
const ACTIONS = {
  single: [3, ['Auto scale all', 'Scale all to point range', 'Revert to saved ranges']],
  individual: [
    6,
    [
      'Auto scale all',
      'Auto scale selected',
      'Auto scale stacked',
      'Scale all to point range',
      'Scale selected to point range',
      'Revert to saved ranges',
    ],
  ],
} as const;

/** The scale modes, whose places are their ids, and then the actions of the present one. */
export function listScales(isIndividual: boolean, inPercent: boolean): ScaleEntry[] {
  let mode: ScaleIDs = ScaleIDs.ScaleMode_Single;
  if (isIndividual) mode = inPercent ? ScaleIDs.ScaleMode_Individual_Perc : ScaleIDs.ScaleMode_Individual_EU;
  const [firstId, labels] = ACTIONS[isIndividual ? 'individual' : 'single'];
  return [
    ...MODES.map((texts, id) => ({ ...texts, id, selected: id === mode })),
    ...labels.map((label, index) => ({ id: firstId + index, label, labelShort: label, selected: false })),
  ];
}

/** What the log calls a choice; undefined for an id that is none. */
export function nameOfScale(id: number): string | undefined {
  const name = Object.entries(ScaleIDs).find(([, scale]) => scale === id)?.[0];
  return name
    ?.replace('ScaleAction_', '')
    .replace('ScaleMode_', '')
    .replace(/^Individual_(EU|Perc)$/, 'Individual $1');
}
