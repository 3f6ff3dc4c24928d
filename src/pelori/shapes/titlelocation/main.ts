import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './titlelocation.html?raw';

export default defineShape({
  templates: { kyvTitleLocationViewTemplate: template },
  dependencies: ['link', 'location'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'location']),
});
