import type { ShapeModule } from './ShapeModule.ts';

interface ShapeDefinition {
  /** HTML by template id; the first renders the element. */
  templates: Record<string, string>;
  bindings?: ReturnType<NonNullable<ShapeModule['getBindings']>>;
  /** The shapes whose templates, bindings or elements its own templates use. */
  dependencies?: string[];
  /** One parameter of a point, unless the shape creates something else. */
  createViewModel?: ShapeModule['createViewModel'];
  /** Defines the custom element that its templates use. */
  registerElement?(): void;
}

/** A shape of the application: what it doesn't say is the same for most. */
export function defineShape({
  templates,
  bindings = {},
  dependencies = [],
  createViewModel = () => 'PointParamViewModel',
  registerElement,
}: ShapeDefinition): ShapeModule {
  return {
    init() {
      registerElement?.();
      return true;
    },
    getViewTemplates: () => templates,
    getBindings: () => bindings,
    createViewModel,
    getDependencies: () => dependencies,
  };
}
