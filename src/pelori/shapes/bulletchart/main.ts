import { BulletChartAlarmBinding } from '#pelori/bindings/BulletChartAlarmBinding.ts';
import { HighlightStyleBinding } from '#pelori/bindings/HighlightStyleBinding.ts';
import { IndicatorArrowBinding } from '#pelori/bindings/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/bindings/IndicatorBarBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './bulletchart.html?raw';

export default defineShape({
  templates: { kyvBulletChartViewTemplate: template },
  bindings: {
    kyvIndicatorArrow: new IndicatorArrowBinding(),
    kyvIndicatorBar: new IndicatorBarBinding(),
    kyvBulletChartAlarm: BulletChartAlarmBinding,
    kyvHighlight: HighlightStyleBinding,
  },
  dependencies: ['alphanumeric'],
  createViewModel: () =>
    new MultiPointParamViewModel(['target', 'value', 'expected', 'lowLimit', 'highLimit', 'alarm'], 'value'),
});
