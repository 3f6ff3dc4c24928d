import { MelvoSparklineTrendBinding } from '#pelori/bindings/TrendBindings.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { TrendViewModel } from '#pelori/viewmodels/TrendViewModel.ts';
import template from './sparkline.html?raw';

export default defineShape({
  templates: { kyvSparklineViewTemplate: template },
  bindings: { kyvSparkline: MelvoSparklineTrendBinding },
  createViewModel: () => new TrendViewModel(['plot1', 'plot2'], ['text']),
});
