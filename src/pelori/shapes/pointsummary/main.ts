import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './pointsummary.html?raw';

export default defineShape({
  templates: { kyvPointSummaryViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'description', 'primaryvalue']),
});
