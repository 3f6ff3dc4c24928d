import { HighlightStyleBinding } from '#pelori/bindings/HighlightStyleBinding.ts';
import { StackedIndicatorBarBinding } from '#pelori/bindings/StackedIndicatorBarBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiValuePointParamViewModel } from '#pelori/viewmodels/MultiValuePointParamViewModel.ts';
import template from './stackedbarchart.html?raw';

export default defineShape({
  templates: { kyvStackedBarChartViewTemplate: template },
  bindings: { kyvStackedIndicatorBar: new StackedIndicatorBarBinding(), kyvHighlight: HighlightStyleBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiValuePointParamViewModel(10, ['alpha']),
});
