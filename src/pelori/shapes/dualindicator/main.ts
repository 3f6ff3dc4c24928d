import { IndicatorArrowBinding } from '#pelori/bindings/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/bindings/IndicatorBarBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './dualindicator.html?raw';

export default defineShape({
  templates: { kyvDualIndicatorViewTemplate: template },
  bindings: { kyvIndicatorArrow: new IndicatorArrowBinding(), kyvIndicatorBar: new IndicatorBarBinding() },
  createViewModel: () => new MultiPointParamViewModel(['bar', 'arrow'], 'arrow'),
});
