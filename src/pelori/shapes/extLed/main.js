import { LedBinding } from './LedBinding.js';

/**
 * An example of a shape for a site's own displays, with a binding handler, pictures and a style sheet of its own: a lamp
 * for the states "OK", "Failed" and "Offline". To use it as a starting point, copy its folder to the folder "shapes" in a
 * search path of the station, under a name of its own.
 */

/** The name of this folder: with it, a copy's template and handler have names of their own, too. */
const name = /\/shapes\/([^/]+)\/main\.js/.exec(import.meta.url)?.[1] ?? 'extLed';

const template = `
<div>
  <span class="valueText" data-bind="kyvQuality: $data">
    <img class="extLedIcon" alt="" data-bind="
      ${name}: source.value,
      kyvShape: { data: $data },
      kyvFaceplate: { data: $data, enabled: behavior.enableFaceplate }">
    <span class="extLedText" data-bind="
      text: source.value,
      kyvShape: { data: $data },
      kyvPopup: {
        data: $data,
        enabled: behavior.enablePopup,
        displayFile: '{%SHAPES_PATH%}/${name}/popup.html?CurrentPoint={%point%}'
      }"></span>
  </span>
</div>`;

let shapesPath = '';

export default {
  init(config) {
    shapesPath = config.shapesPath;
    return true;
  },
  getViewTemplates: () => ({ [`${name}Template`]: template, MAIN_VIEW_TEMPLATE: `${name}Template` }),
  getBindings() {
    Object.assign(LedBinding, { shapesPath, name });
    return { [name]: LedBinding };
  },
  getDependencies: () => null,
  getStyleSheets: () => [`${shapesPath}/${name}/ledStyleSheet.css`],
  createViewModel: () => 'PointParamViewModel',
};
