/** How view models of one type are set up. */
export interface ViewModelTypeConfig {
  /** Id of the template that renders them. */
  viewTemplateName?: string;
  /** A table opens its cursor once it is initialised. */
  autoSubscribe?: boolean;
  /** An expanded table asks for all its rows instead of one page. */
  getAllRows?: boolean;
  /** When false, a table's saved state leaves its offset out. */
  persistOffset?: boolean;
}

/** What a named template renders. */
export interface TemplateViewModel {
  setConfig(config: ViewModelTypeConfig): void;
}

interface ViewModelType {
  createObj: () => TemplateViewModel | null | undefined;
  config?: ViewModelTypeConfig;
}

/** The page's types of view models, page parts and elements alike; their names are compared without regard to case. */
export class ViewModelSelector {
  static readonly viewModelTypes = new Map<string, ViewModelType>();

  static addViewModelType(
    strType: string,
    objType: new () => TemplateViewModel,
    config?: ViewModelTypeConfig,
  ): void {
    ViewModelSelector.addViewModelFunction(strType, () => new objType(), config);
  }

  static addViewModelFunction(
    strType: string,
    objCreateFunction: ViewModelType['createObj'],
    config?: ViewModelTypeConfig,
  ): void {
    ViewModelSelector.viewModelTypes.set(strType.toLowerCase(), { createObj: objCreateFunction, config });
  }

  /** Null for an unknown type. */
  static createViewModel(strType: string): TemplateViewModel | null {
    const type = ViewModelSelector.viewModelTypes.get(strType.toLowerCase());
    if (!type) return null;
    // Taken out of its record, the function is called without a `this`, as a site's shape may expect.
    const { createObj, config } = type;
    const viewModel = createObj();
    if (config) viewModel?.setConfig(config);
    return viewModel ?? null;
  }
}
