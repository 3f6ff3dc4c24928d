import type { BindingHandler } from 'knockout';
import type { TemplateViewModel } from './ViewModelSelector.ts';

export interface ShapeConfig {
  /** The folder that holds the shape's own folder. */
  shapesPath: string;
}

export type ShapeStyleSheet = string | { path: string; onLoaded?: () => void };

/**
 * What renders one type of element: the default export of the module `main` in the shape's folder. The operations are
 * called in this order, and may be called again: they must answer the same each time.
 */
export interface ShapeModule {
  /** Only true lets the shape in. */
  init(config: ShapeConfig): boolean;
  /**
   * HTML by template id. The first renders the element, unless `MAIN_VIEW_TEMPLATE` names another. "{%shapes_path%}"
   * stands for the folder of the configuration.
   */
  getViewTemplates(): Record<string, string>;
  /** Binding handlers by name, for the whole page; the first to take a name keeps it. */
  getBindings?(): Record<string, BindingHandler> | null;
  getStyleSheets?(): ShapeStyleSheet[] | null;
  /** The name of a system class, or a new view model; then it is called again for every element. */
  createViewModel(): string | TemplateViewModel;
  /** Names of the shapes whose templates, handlers or elements this one uses. */
  getDependencies?(): string[] | null;
}
