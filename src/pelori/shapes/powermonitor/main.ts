import { defineShape } from '#pelori/shapes/defineShape.ts';
import { PowerMonitorViewModel } from '#pelori/viewmodels/PowerMonitorViewModel.ts';
import template from './powermonitor.html?raw';

export default defineShape({
  templates: { kyvPowerMonitorViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new PowerMonitorViewModel(),
});
