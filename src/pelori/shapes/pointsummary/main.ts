import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './pointsummary.html?raw';

export default defineShape({
  templates: { kyvPointSummaryViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'description', 'primaryvalue']),
});
