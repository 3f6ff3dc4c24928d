import { MultiPointParamViewModel } from 'pelori';

/**
 * An example of a shape for a site's own displays, made of the system's: a check box and a value. To use it as a
 * starting point, copy its folder to the folder "shapes" in a search path of the station, under a name of its own.
 */

/** The name of this folder: with it, a copy's template has a name of its own, too. */
const name = /\/shapes\/([^/]+)\/main\.js/.exec(import.meta.url)?.[1] ?? 'extCheckedAlpha';

const template = `
<div class="extCheckedAlpha flexContainerHorizontal">
  <div data-bind="template: { name: 'kyvCheckboxViewTemplate', data: check }"></div>
  <div data-bind="template: { name: 'kyvAlphanumericViewTemplate', data: alpha }"></div>
</div>`;

export default {
  init: () => true,
  getViewTemplates: () => ({
    [`${name}Template`]: template,
    MAIN_VIEW_TEMPLATE: `${name}Template`,
  }),
  getBindings: () => ({}),
  // Their templates are used above.
  getDependencies: () => ['alphanumeric', 'checkbox'],
  getStyleSheets: () => null,
  createViewModel: () => new MultiPointParamViewModel(['check', 'alpha']),
};
