import { MelvoMiniTrendBinding } from '#pelori/bindings/TrendBindings.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { TrendViewModel } from '#pelori/viewmodels/TrendViewModel.ts';
import template from './minitrend.html?raw';

export default defineShape({
  templates: { kyvMiniTrendViewTemplate: template },
  bindings: { kyvMiniTrend: MelvoMiniTrendBinding },
  createViewModel: () => new TrendViewModel(['plot1', 'plot2'], ['text']),
});
