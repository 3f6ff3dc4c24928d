import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './titlelocation.html?raw';

export default defineShape({
  templates: { kyvTitleLocationViewTemplate: template },
  dependencies: ['link', 'location'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'location']),
});
