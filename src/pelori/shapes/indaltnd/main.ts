import { defineShape } from '#pelori/elements/defineShape.ts';
import { TrendViewModel } from '#pelori/elements/TrendViewModel.ts';
import template from './indaltnd.html?raw';

export default defineShape({
  templates: { kyvIndAlTnd: template },
  dependencies: ['alphanumeric', 'dualindicator', 'sparkline'],
  createViewModel: () => new TrendViewModel(['plot1', 'plot2'], ['bar', 'arrow', 'alpha']),
});
