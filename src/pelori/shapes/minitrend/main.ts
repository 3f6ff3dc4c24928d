import { defineShape } from '#pelori/elements/defineShape.ts';
import { MelvoMiniTrendBinding } from '#pelori/elements/TrendBindings.ts';
import { TrendViewModel } from '#pelori/elements/TrendViewModel.ts';
import template from './minitrend.html?raw';

export default defineShape({
  templates: { kyvMiniTrendViewTemplate: template },
  bindings: { kyvMiniTrend: MelvoMiniTrendBinding },
  createViewModel: () => new TrendViewModel(['plot1', 'plot2'], ['text']),
});
