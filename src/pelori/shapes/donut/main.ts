import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiValuePointParamViewModel } from '#pelori/elements/MultiValuePointParamViewModel.ts';
import { DonutElement } from '#primitives/components/radial-components/donut/DonutElement.ts';
import { DonutBinding, DonutLegendColorBinding } from './DonutBindings.ts';
import template from './donut.html?raw';

export default defineShape({
  templates: { kyvDonutViewTemplate: template },
  bindings: { kyvDonut: DonutBinding, kyvDonutLegendColor: DonutLegendColorBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiValuePointParamViewModel(10),
  registerElement: () => DonutElement.register(),
});
