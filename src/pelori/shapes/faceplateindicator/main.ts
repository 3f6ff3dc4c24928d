import { AlarmDisplayBinding } from '#pelori/bindings/AlarmDisplayBinding.ts';
import { IndicatorArrowBinding } from '#pelori/bindings/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/bindings/IndicatorBarBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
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
