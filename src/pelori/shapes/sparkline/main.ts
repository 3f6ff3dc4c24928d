import { defineShape } from '#pelori/elements/defineShape.ts';
import { MelvoSparklineTrendBinding } from '#pelori/elements/TrendBindings.ts';
import { TrendViewModel } from '#pelori/elements/TrendViewModel.ts';
import template from './sparkline.html?raw';

export default defineShape({
  templates: { kyvSparklineViewTemplate: template },
  bindings: { kyvSparkline: MelvoSparklineTrendBinding },
  createViewModel: () => new TrendViewModel(['plot1', 'plot2'], ['text']),
});
