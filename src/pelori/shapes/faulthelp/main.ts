import { defineShape } from '#pelori/elements/defineShape.ts';
import { ShownWhileBinding } from '#pelori/elements/ShownWhileBinding.ts';
import template from './faulthelp.html?raw';
import { ShowDetails } from './ShowDetails.ts';

export default defineShape({
  templates: { kyvFaultHelpViewTemplate: template },
  bindings: { showDetails: ShowDetails, kyvShownWhile: ShownWhileBinding },
  dependencies: ['stateicon'],
});
