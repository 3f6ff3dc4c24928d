import { defineShape } from '#pelori/elements/defineShape.ts';
import { PowerMonitorViewModel } from './PowerMonitorViewModel.ts';
import template from './powermonitor.html?raw';

export default defineShape({
  templates: { kyvPowerMonitorViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new PowerMonitorViewModel(),
});
