/*
 * Assembles the bullet chart from a template, four bindings and a view model over six named
 * parameters, with alphanumeric as its dependency.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { HighlightStyleBinding } from '#pelori/elements/HighlightStyleBinding.ts';
import { IndicatorArrowBinding } from '#pelori/elements/IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from '#pelori/elements/IndicatorBarBinding.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { BulletChartAlarmBinding } from './BulletChartAlarmBinding.ts';
import template from './bulletchart.html?raw';

/**
 * The arrow and bar bindings are instances created once, when the module is evaluated, while the
 * other two are passed as classes.
 */
export default defineShape({
  templates: { kyvBulletChartViewTemplate: template },
  bindings: {
    kyvIndicatorArrow: new IndicatorArrowBinding(),
    kyvIndicatorBar: new IndicatorBarBinding(),
    kyvBulletChartAlarm: BulletChartAlarmBinding,
    kyvHighlight: HighlightStyleBinding,
  },
  dependencies: ['alphanumeric'],
  // 'value' is one of the six names and is also passed as the second argument.
  createViewModel: () =>
    new MultiPointParamViewModel(['target', 'value', 'expected', 'lowLimit', 'highLimit', 'alarm'], 'value'),
});
