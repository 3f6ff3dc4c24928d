import ko from 'knockout';
import { CssUtils } from '#pelori/page/CssUtils.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { log } from '#pelori/page/log.ts';
import { PathUtils } from '#pelori/page/PathUtils.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { MultiPointParamViewModel } from './MultiPointParamViewModel.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';
import { ShapeLoader } from './ShapeLoader.ts';
import type { ShapeConfig, ShapeModule } from './ShapeModule.ts';
import { type TemplateViewModel, ViewModelSelector } from './ViewModelSelector.ts';

type OnLoaded = ((isLoaded: boolean) => void) | null;

interface ShapeLocation {
  name: string;
  moduleId: string;
  shapesPath: string;
  /** The shape's own folder. */
  shapePath: string;
}

interface InstalledShape {
  module: ShapeModule;
  dependencies: string[];
  /** Lets displays create the shape's elements. */
  offer: () => void;
}

const CUSTOM_SHAPES_FOLDER = 'shapes';
const MAIN_VIEW_TEMPLATE = 'MAIN_VIEW_TEMPLATE';

/** The classes that a shape may name instead of creating its view models itself. */
const systemViewModels = new Map<string, new () => TemplateViewModel>([
  ['PointParamViewModel', PointParamViewModel],
  ['MultiPointParamViewModel', MultiPointParamViewModel],
]);

/**
 * Loads what renders an element type when a display first needs it. A shape in one of the station's search paths goes
 * before the application's own shape of that name.
 */
export class ShapeRegistry {
  static readonly SYSTEM_SHAPES_PATH = 'pelori/shapes';

  /** Set by the page's start script. */
  static loader = new ShapeLoader({});

  private static readonly _shapeModules = new Map<string, ShapeModule>();
  /** By the shapes' folders: one installation serves everybody who asks while it is under way. */
  private static readonly _installations = new Map<string, Promise<InstalledShape | null>>();
  /** The folders of shapes that have failed, which are never tried again on this page. */
  private static readonly _invalidShapes = new Set<string>();
  /** Prefixes of module ids by folder. */
  private static readonly _customShapeDirs = new Map<string, string>();

  private static get _systemShapesPath(): string {
    return PathUtils.toScriptUrl(ShapeRegistry.SYSTEM_SHAPES_PATH);
  }

  /** Answers once, with true only when every shape is there. */
  static loadShapes(shapeNames: readonly string[], onLoaded?: OnLoaded): void {
    const areLoaded = ShapeRegistry.loadAll(shapeNames, []);
    if (typeof onLoaded !== 'function') return;
    if (typeof areLoaded === 'boolean') {
      onLoaded(areLoaded);
      return;
    }
    areLoaded.then(onLoaded).catch((error) => {
      PeloriFunctionalLogger.exception(error, 'ShapeRegistry::_callbackCatchError');
    });
  }

  static loadShape(shapeName: string, onLoaded?: OnLoaded): void {
    ShapeRegistry.loadShapes([shapeName], onLoaded);
  }

  /** Expects the name in lower case. */
  static isShapeRegistered(shapeName: string): boolean {
    return ShapeRegistry._shapeModules.has(shapeName);
  }

  /** Takes a shape that a page has at hand, unless there is one of that name. */
  static addShape(shapeName: string, module: ShapeModule): void {
    if (ShapeRegistry._shapeModules.has(shapeName)) return;
    install(shapeName, module, { shapesPath: ShapeRegistry._systemShapesPath }).offer();
    ShapeRegistry._shapeModules.set(shapeName, module);
  }

  /**
   * The answer comes at once where nothing has to be fetched.
   * @param dependents the shapes that wait for these ones: a circle of dependencies must not wait for itself
   */
  private static loadAll(
    shapeNames: readonly string[],
    dependents: readonly string[],
  ): boolean | Promise<boolean> {
    const names = new Set(shapeNames.map((name) => name.toLowerCase()));
    const answers = [...names].map((name) => ShapeRegistry.loadOne(name, dependents));
    return answers.some((answer) => answer instanceof Promise)
      ? Promise.all(answers).then((loaded) => loaded.every(Boolean))
      : answers.every(Boolean);
  }

  private static loadOne(name: string, dependents: readonly string[]): boolean | Promise<boolean> {
    if (ShapeRegistry._shapeModules.has(name) || dependents.includes(name)) return true;
    if (EquipmentAppOptions.unsupportedShapes.includes(name) || !isFolderName(name)) return false;
    const location = ShapeRegistry._findShapePath(name);
    if (ShapeRegistry._invalidShapes.has(location.shapePath)) return false;
    return ShapeRegistry._doLoadShape(location, dependents);
  }

  private static _findShapePath(name: string): ShapeLocation {
    const locate = (prefix: string, shapesPath: string): ShapeLocation => ({
      name,
      moduleId: `${prefix}/${name}/main`,
      shapesPath,
      shapePath: `${shapesPath}/${name}`,
    });
    const file = `${CUSTOM_SHAPES_FOLDER}\\${name}\\main${ShapeLoader.EXTENSION}`;
    const path = PathUtils.findFile(file);
    if (!path) return locate(ShapeRegistry.SYSTEM_SHAPES_PATH, ShapeRegistry._systemShapesPath);
    log.debug`ShapeRegistry::_findShapePath | Station resolved path of shape: ${name} -> ${path}`;
    // Cut by length, since the station may write the path in other letter case.
    const folder = path.slice(0, CUSTOM_SHAPES_FOLDER.length - file.length).replaceAll('\\', '/');
    // The shape's pictures and style sheets are asked for below it, too.
    const shapesPath = PathUtils.toFileUrl(folder);
    return locate(ShapeRegistry.customPrefix(shapesPath), shapesPath);
  }

  private static customPrefix(shapesPath: string): string {
    const known = ShapeRegistry._customShapeDirs.get(shapesPath);
    if (known) return known;
    const prefix = `customShapes${ShapeRegistry._customShapeDirs.size + 1}`;
    ShapeRegistry._customShapeDirs.set(shapesPath, prefix);
    ShapeRegistry.loader.addFolder(prefix, shapesPath);
    return prefix;
  }

  /** Only the installation is shared: two shapes that use each other must not wait for each other. */
  private static async _doLoadShape(
    location: ShapeLocation,
    dependents: readonly string[],
  ): Promise<boolean> {
    const { name, shapePath } = location;
    const installation = ShapeRegistry._installations.get(shapePath) ?? ShapeRegistry.install(location);
    ShapeRegistry._installations.set(shapePath, installation);
    const shape = await installation;
    if (!shape) return false;
    const { module, dependencies, offer } = shape;
    if (dependencies.length > 0) {
      log.debug`ShapeRegistry::_doLoadShape | Loading dependencies: ${dependencies.join(',')}`;
      if (!(await ShapeRegistry.loadAll(dependencies, [...dependents, name]))) return false;
    }
    if (ShapeRegistry._shapeModules.has(name)) return true;
    // Without what its template uses, an element would show half of a value, or an old one.
    offer();
    ShapeRegistry._shapeModules.set(name, module);
    log.info`ShapeRegistry::_registerShapeModule | Registered shape at: ${shapePath}`;
    return true;
  }

  private static async install({
    name,
    moduleId,
    shapesPath,
    shapePath,
  }: ShapeLocation): Promise<InstalledShape | null> {
    try {
      const module = await ShapeRegistry.loader.load(moduleId);
      log.debug`ShapeRegistry::_doLoadShape | Loading shape: ${shapePath}`;
      if (!module) throw new Error('Shape module is null');
      return install(name, module, { shapesPath });
    } catch (error) {
      ShapeRegistry._addInvalidShape(shapePath, error);
      return null;
    }
  }

  private static _addInvalidShape(shapePath: string, error: unknown): void {
    const message = error instanceof Error ? error.message : error;
    log.error`ShapeRegistry::_addInvalidShape | Invalid shape: ${shapePath}. Error: ${message}`;
    ShapeRegistry._invalidShapes.add(shapePath);
  }
}

/** The server names the element types; a name must not lead to another folder or address. */
function isFolderName(name: string): boolean {
  return !/^\.{0,2}$|[/\\:?#%]/.test(name);
}

/** Puts what a shape brings into the page. */
function install(name: string, module: ShapeModule, config: ShapeConfig): InstalledShape {
  if (module.init(config) !== true) throw new Error('Shape init() function returned false');
  const viewTemplateName = addViewTemplates(module.getViewTemplates(), config);
  if (!viewTemplateName) throw new Error('Shape must have a view template');
  addBindings(module.getBindings?.() ?? {});
  for (const sheet of module.getStyleSheets?.() ?? []) {
    if (typeof sheet === 'string') CssUtils.addStyleSheet(sheet);
    else CssUtils.addStyleSheet(sheet.path, sheet.onLoaded);
  }
  const offer = prepareViewModel(name, module, viewTemplateName);
  const dependencies: unknown = module.getDependencies?.() ?? [];
  if (!isListOfNames(dependencies)) {
    throw new Error('Function getDependencies() must return a list of shape names');
  }
  return { module, dependencies, offer };
}

function isListOfNames(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((name) => typeof name === 'string');
}

/** Gives the id of the template that renders the element. */
function addViewTemplates(
  templates: Record<string, string>,
  { shapesPath }: ShapeConfig,
): string | undefined {
  const { [MAIN_VIEW_TEMPLATE]: mainId, ...pieces } = templates;
  for (const [id, html] of Object.entries(pieces)) {
    if (!html) throw new Error(`HTML for view template "${id}" is empty`);
    if (document.getElementById(id)) {
      log.warn`ShapeRegistry::_registerViewTemplates | Ignored duplicate template name: ${id}`;
      continue;
    }
    const template = document.createElement('script');
    template.type = 'text/html';
    template.id = id;
    template.text = html.replace(/\{%shapes_path%\}/gi, () => shapesPath);
    document.body.append(template);
    log.debug`ShapeRegistry::_registerViewTemplates | Registered view template: ${id}`;
  }
  return mainId ?? Object.keys(pieces)[0];
}

function addBindings(bindings: Record<string, ko.BindingHandler | null>): void {
  for (const [name, handler] of Object.entries(bindings)) {
    const known = ko.bindingHandlers[name];
    if (known) {
      // Shapes may share a handler.
      if (known !== handler) {
        log.warn`ShapeRegistry::_registerBindings | Ignored duplicate ovelko binding name: ${name}`;
      }
      continue;
    }
    if (!handler) throw new Error(`Ovelko binding object "${name}" is null`);
    ko.bindingHandlers[name] = handler;
    log.debug`ShapeRegistry::_registerBindings | Registered ovelko binding: ${name}`;
  }
}

function prepareViewModel(name: string, module: ShapeModule, viewTemplateName: string): () => void {
  const viewModel = module.createViewModel();
  if (typeof viewModel === 'string') {
    const type = systemViewModels.get(viewModel);
    if (!type) throw new Error(`Invalid system shape view model: ${viewModel}`);
    return () => {
      ViewModelSelector.addViewModelType(name, type, { viewTemplateName });
      log.debug`ShapeRegistry::_registerViewModel | Registered view model type: ${name}`;
    };
  }
  if (!viewModel) throw new Error('Function createViewModel() must return a view model object');
  const { createViewModel } = module;
  return () => {
    ViewModelSelector.addViewModelFunction(name, () => createViewModel() as typeof viewModel, {
      viewTemplateName,
    });
    log.debug`ShapeRegistry::_registerViewModel | Registered view model function: ${name}`;
  };
}
