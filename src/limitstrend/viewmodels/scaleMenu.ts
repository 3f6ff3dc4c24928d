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

/** By `ScaleIDs`: what the button shows of a mode, and what the menu calls an action. */
export const ScaleLabels = [
  'Single scale',
  'Individual scales',
  'Individual scales',
  'Auto scale all',
  'Scale all to point range',
  'Revert to saved ranges',
  'Auto scale all',
  'Auto scale selected',
  'Auto scale stacked',
  'Scale all to point range',
  'Scale selected to point range',
  'Revert to saved ranges',
] as const;

/** What the menu calls the modes. */
export const ScaleLabelsFull: readonly string[] = [
  'Single scale',
  'Individual scales in EU',
  'Individual scales in %',
];

const MODES: readonly ScaleIDs[] = [0, 1, 2];
const SINGLE_ACTIONS: readonly ScaleIDs[] = [3, 4, 5];
const INDIVIDUAL_ACTIONS: readonly ScaleIDs[] = [6, 7, 8, 9, 10, 11];

/** The scale modes, whose places are their ids, and then the actions of the present one. */
export function listScales(present: ScaleIDs): ScaleEntry[] {
  const actions = present === ScaleIDs.ScaleMode_Single ? SINGLE_ACTIONS : INDIVIDUAL_ACTIONS;
  return [...MODES, ...actions].map((id) => ({
    id,
    label: ScaleLabelsFull[id] ?? ScaleLabels[id],
    labelShort: ScaleLabels[id],
    selected: id === present,
    hasSectionSeparator: id === ScaleIDs.ScaleMode_Individual_Perc,
  }));
}

/** What the log calls a choice; undefined for an id that is none. */
export function nameOfScale(id: number): string | undefined {
  const name = Object.entries(ScaleIDs).find(([, scale]) => scale === id)?.[0];
  return name
    ?.replace('ScaleAction_', '')
    .replace('ScaleMode_', '')
    .replace(/^Individual_(EU|Perc)$/, 'Individual $1');
}
