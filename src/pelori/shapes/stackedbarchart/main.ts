import { defineShape } from '#pelori/elements/defineShape.ts';
import { HighlightStyleBinding } from '#pelori/elements/HighlightStyleBinding.ts';
import { MultiValuePointParamViewModel } from '#pelori/elements/MultiValuePointParamViewModel.ts';
import { StackedIndicatorBarBinding } from './StackedIndicatorBarBinding.ts';
import template from './stackedbarchart.html?raw';

export default defineShape({
  templates: { kyvStackedBarChartViewTemplate: template },
  bindings: { kyvStackedIndicatorBar: new StackedIndicatorBarBinding(), kyvHighlight: HighlightStyleBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiValuePointParamViewModel(10, ['alpha']),
});
