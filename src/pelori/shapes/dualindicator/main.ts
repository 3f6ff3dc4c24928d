import { defineShape } from '#pelori/elements/defineShape.ts';
import { IndicatorArrowBinding } from '#pelori/elements/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/elements/IndicatorBarBinding.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './dualindicator.html?raw';

export default defineShape({
  templates: { kyvDualIndicatorViewTemplate: template },
  bindings: { kyvIndicatorArrow: new IndicatorArrowBinding(), kyvIndicatorBar: new IndicatorBarBinding() },
  createViewModel: () => new MultiPointParamViewModel(['bar', 'arrow'], 'arrow'),
});
