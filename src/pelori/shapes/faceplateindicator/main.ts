import { AlarmDisplayBinding } from '#pelori/elements/AlarmDisplayBinding.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { IndicatorArrowBinding } from '#pelori/elements/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/elements/IndicatorBarBinding.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './faceplateindicator.html?raw';

export default defineShape({
  templates: { kyvFaceplateIndicatorViewTemplate: template },
  bindings: {
    kyvIndicatorArrow: new IndicatorArrowBinding(),
    kyvIndicatorBar: new IndicatorBarBinding(),
    alarmDisplay: AlarmDisplayBinding,
  },
  createViewModel: () => new MultiPointParamViewModel(['sp', 'op', 'pv'], 'pv'),
});
