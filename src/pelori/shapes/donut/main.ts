import { DonutBinding } from '#pelori/bindings/DonutBinding.ts';
import { DonutLegendColorBinding } from '#pelori/bindings/DonutLegendColorBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiValuePointParamViewModel } from '#pelori/viewmodels/MultiValuePointParamViewModel.ts';
import { DonutElement } from '#primitives/components/radial-components/donut/DonutElement.ts';
import template from './donut.html?raw';

export default defineShape({
  templates: { kyvDonutViewTemplate: template },
  bindings: { kyvDonut: DonutBinding, kyvDonutLegendColor: DonutLegendColorBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiValuePointParamViewModel(10),
  registerElement: () => DonutElement.register(),
});
