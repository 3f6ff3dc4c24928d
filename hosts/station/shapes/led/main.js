import ko from 'knockout';
import { PointParamViewModel } from 'pelori';

/** A site's own shape, as it lies in a search path of the station. */
class LedViewModel extends PointParamViewModel {
  isOn = ko.pureComputed(() => this.source.value() === 1);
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
