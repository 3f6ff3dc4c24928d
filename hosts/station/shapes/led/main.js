import ko from 'knockout';

/** A site's own shape, as it lies in a search path of the station. */
class LedViewModel {
  isOn = ko.observable(true);
  VIEW_TEMPLATE_NAME = '';

  setConfig({ viewTemplateName }) {
    this.VIEW_TEMPLATE_NAME = viewTemplateName;
  }
}

let shapesPath = '';

export default {
  init(config) {
    shapesPath = config.shapesPath;
    return true;
  },
  getViewTemplates: () => ({
    siteLedText: '<b data-bind="text: isOn"></b>',
    siteLed: '<img src="{%SHAPES_PATH%}/led/on.svg" alt=""><!-- ko template: "siteLedText" --><!-- /ko -->',
    MAIN_VIEW_TEMPLATE: 'siteLed',
  }),
  getBindings: () => ({
    siteFolder: { update: (element) => element.setAttribute('data-folder', shapesPath) },
  }),
  createViewModel: () => new LedViewModel(),
};
