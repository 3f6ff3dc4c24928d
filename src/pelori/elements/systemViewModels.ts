import { MultiPointParamViewModel } from './MultiPointParamViewModel.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';
import type { TemplateViewModel } from './ViewModelSelector.ts';

/** The classes that a shape may name instead of creating its view models itself. */
export const systemViewModels = new Map<string, new () => TemplateViewModel>([
  ['PointParamViewModel', PointParamViewModel],
  ['MultiPointParamViewModel', MultiPointParamViewModel],
]);
