import { ShowDetails } from '#pelori/bindings/ShowDetails.ts';
import { ShownWhileBinding } from '#pelori/bindings/ShownWhileBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './faulthelp.html?raw';

export default defineShape({
  templates: { kyvFaultHelpViewTemplate: template },
  bindings: { showDetails: ShowDetails, kyvShownWhile: ShownWhileBinding },
  dependencies: ['stateicon'],
});
