import type { TemplateViewModel, ViewModelTypeConfig } from './ViewModelSelector.ts';

/** Base of whatever a named template renders. */
export class TemplateViewModelBase implements TemplateViewModel {
  /** Id of the template; a class may name its own. */
  VIEW_TEMPLATE_NAME = '';
  config?: ViewModelTypeConfig;

  /** The configuration's template takes the place of the class's own, also when it names none. */
  setConfig(config: ViewModelTypeConfig): void {
    this.VIEW_TEMPLATE_NAME = config.viewTemplateName ?? '';
    this.config = config;
  }

  /** Each kind of view model takes its own data. */
  initialise(..._data: never[]): void {}
}
