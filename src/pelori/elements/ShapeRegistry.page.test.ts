/*
 * Checks how shapes are found, installed and offered to displays, using a table of fake system
 * shapes and, for a site's own shapes, a double of the station. Each test gets a new loader, but
 * the registry's static maps, the page's templates and Knockout's handlers live on from test to
 * test. A shape name that one test has loaded or spoiled therefore can't stand for a fresh shape
 * in another.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { CellViewModelSelector } from './CellViewModelSelector.ts';
import { ShapeLoader } from './ShapeLoader.ts';
import type { ShapeModule } from './ShapeModule.ts';
import { ShapeRegistry } from './ShapeRegistry.ts';
import { ViewModelSelector } from './ViewModelSelector.ts';

/**
 * Called with the shape's name whenever a module of the table is fetched, so its calls show what
 * was loaded and how often.
 */
const imports = vi.fn();
const errors = logLines('error');
let modules: Record<string, () => Promise<{ default?: ShapeModule }>>;

beforeEach(() => {
  // The loader holds this same object, so shapes that a test adds later are found too.
  modules = {};
  errors.length = 0;
  ShapeRegistry.loader = new ShapeLoader(modules);
  vi.clearAllMocks();
});
afterEach(() => {
  // The list is static, and a test that fails halfway would leave its shapes blocked for the next
  // ones.
  EquipmentAppOptions.unsupportedShapes = [];
});

/** Adds a system shape; by default with one template that bears its name. */
function addShape(name: string, parts: Partial<ShapeModule> = {}): void {
  const module: ShapeModule = {
    init: () => true,
    getViewTemplates: () => ({ [name]: '<i></i>' }),
    createViewModel: () => ({ setConfig: vi.fn() }),
    ...parts,
  };
  // The key must equal the module id that the registry builds from the lower-case name, here
  // "pelori/shapes/gauge/main" for gauge.
  modules[`pelori/shapes/${name}/main`] = async () => {
    imports(name);
    return { default: module };
  };
}

const load = (...names: string[]) =>
  new Promise<boolean>((resolve) => ShapeRegistry.loadShapes(names, resolve));

test('a shape is loaded once, whoever asks in whatever case, and answers at once from then on', async () => {
  addShape('gauge');
  addShape('dial', { getDependencies: () => ['gauge'] });
  // Both calls start before anything is loaded: "Gauge" and "gauge" fold into one name, and the
  // second call joins the installation that the first has begun.
  expect(await Promise.all([load('Gauge', 'gauge'), load('gauge', 'dial')])).toEqual([true, true]);
  expect(imports.mock.calls).toEqual([['gauge'], ['dial']]);
  imports.mockClear();
  const answer = vi.fn();
  ShapeRegistry.loadShapes([], answer);
  ShapeRegistry.loadShape('GAUGE', answer);
  ShapeRegistry.loadShape('gauge');
  // There is no await before this check, so both answers must have come synchronously; an empty
  // list counts as loaded.
  expect(answer.mock.calls).toEqual([[true], [true]]);
  expect(imports).not.toHaveBeenCalled();
  expect(ShapeRegistry.isShapeRegistered('gauge')).toBe(true);
});

// Each row breaks one step of loading or installing. The first has no parts, so it isn't added and
// the loader finds nothing under its id.
test.each<{ reason: string; parts?: Partial<ShapeModule>; message: string }>([
  { reason: 'missing', message: 'notfound' },
  { reason: 'refusing', parts: { init: () => false }, message: 'Shape init() function returned false' },
  { reason: 'bare', parts: { getViewTemplates: () => ({}) }, message: 'Shape must have a view template' },
  {
    reason: 'hollow',
    parts: { getViewTemplates: () => ({ 'hollow.a': '<i></i>', 'hollow.b': '' }) },
    message: 'HTML for view template "hollow.b" is empty',
  },
  {
    reason: 'unbound',
    parts: { getBindings: () => ({ unbound: null as never }) },
    message: 'Ovelko binding object "unbound" is null',
  },
  {
    reason: 'misnamed',
    parts: { createViewModel: () => 'TrendViewModel' },
    message: 'Invalid system shape view model: TrendViewModel',
  },
  {
    reason: 'listless',
    parts: { getDependencies: () => 'gauge' as never },
    message: 'Function getDependencies() must return a list of shape names',
  },
  {
    reason: 'throwing',
    parts: {
      getDependencies: () => {
        throw new Error('No idea');
      },
    },
    message: 'No idea',
  },
])('a $reason shape is invalid for good', async ({ reason, parts, message }) => {
  if (parts) addShape(reason, parts);
  expect(await load(reason)).toBe(false);
  const path = new URL(`pelori/shapes/${reason}`, document.baseURI).href;
  expect(errors).toEqual([`ShapeRegistry::_addInvalidShape | Invalid shape: ${path}. Error: ${message}`]);
  // A sound shape now has the same name, yet the folder is remembered as invalid and isn't fetched
  // again.
  addShape(reason);
  imports.mockClear();
  expect(await load(reason)).toBe(false);
  expect(imports).not.toHaveBeenCalled();
});

test.each(['../secret', 'a\\b', 'c:', 'x?y', '%2e%2e', '..', ''])(
  '%j is no name of a shape',
  async (name) => {
    // The id is in the table, so a name that got past the check would show up as a call.
    modules[`pelori/shapes/${name}/main`] = imports;
    expect(await load(name)).toBe(false);
    expect(imports).not.toHaveBeenCalled();
  },
);

test('a shape that the host cannot show is never loaded, and not invalid', async () => {
  addShape('minitrend');
  EquipmentAppOptions.unsupportedShapes = ['minitrend'];
  expect(await load('MiniTrend')).toBe(false);
  // The refusal isn't remembered, unlike that of an invalid shape, so the same name loads once the
  // list is empty.
  EquipmentAppOptions.unsupportedShapes = [];
  expect(await load('MiniTrend')).toBe(true);
});

test('a shape waits for the shapes that it uses, also in a circle', async () => {
  addShape('outer', { getDependencies: () => ['inner'] });
  let finish = () => {};
  modules['pelori/shapes/inner/main'] = () =>
    new Promise((resolve) => {
      // A module without a default export counts as null, which makes inner invalid.
      finish = () => resolve({});
    });
  const answer = load('outer');
  // The template of outer enters the page during installation, before its dependencies are loaded,
  // so its presence shows that outer is now waiting for inner.
  await vi.waitUntil(() => document.getElementById('outer'));
  expect(ShapeRegistry.isShapeRegistered('outer')).toBe(false);
  finish();
  expect(await answer).toBe(false);
  expect(ShapeRegistry.isShapeRegistered('outer')).toBe(false);
  expect(ViewModelSelector.createViewModel('outer'), 'a placeholder takes its place').toBeNull();
  // Only inner is reported: outer was installed properly and merely isn't offered.
  expect(errors).toEqual([expect.stringContaining('inner. Error: Shape module is null')]);

  addShape('hen', { getDependencies: () => ['egg'] });
  addShape('egg', { getDependencies: () => ['hen'] });
  // While hen waits for egg, egg finds hen among its dependents and counts it as there, so the
  // circle ends.
  expect(await load('hen', 'egg')).toBe(true);
});

test('what the page has goes before what a shape brings', async () => {
  const { css, text } = ko.bindingHandlers;
  const warnings = vi.spyOn(PeloriFunctionalLogger, 'warn');
  document.body.insertAdjacentHTML('beforeend', '<script type="text/html" id="taken">page</script>');
  addShape('late', {
    getViewTemplates: () => ({ taken: 'shape' }),
    // The empty text handler differs from the page's and is ignored with a warning; css is the
    // same object and passes silently.
    getBindings: () => ({ text: {}, css: css as ko.BindingHandler }),
  });
  expect(await load('late')).toBe(true);
  expect(warnings, 'a template and a handler; the other one is the same').toHaveBeenCalledTimes(2);
  expect(document.getElementById('taken')?.textContent).toBe('page');
  expect(ko.bindingHandlers.text).toBe(text);
  const viewModel = ViewModelSelector.createViewModel('late');
  // The id still names the main template, though the page's HTML stays under it.
  expect(viewModel?.setConfig).toHaveBeenCalledWith({ viewTemplateName: 'taken' });
});

test("a site's own shape goes before the system's and uses the page's binding layer", async () => {
  const station = new StationDouble().install();
  const shapes = new URL('/hosts/station/shapes', location.origin).href;
  // The registry cuts the 12 characters of "\led\main.js" off the end, which leaves the folder
  // that holds the shapes.
  station.files['shapes\\led\\main.js'] = `${shapes}/led/main.js`.replaceAll('/', '\\');
  // The system has a led as well, so the unused import below shows that the site's one was taken.
  addShape('led');
  try {
    expect(await load('LED')).toBe(true);
  } finally {
    station.remove();
  }
  expect(imports).not.toHaveBeenCalled();
  const viewModel = CellViewModelSelector.createViewModel('led');
  viewModel.onDataUpdate({ source: { value: { data: 1 } } });
  const element = document.createElement('div');
  element.innerHTML = `<p data-bind="siteFolder: true, template: VIEW_TEMPLATE_NAME"></p>`;
  ko.applyBindings(viewModel, element);
  expect(element.querySelector('img')?.getAttribute('src')).toBe(`${shapes}/led/on.svg`);
  expect(element.querySelector('p')?.dataset.folder).toBe(shapes);
  expect(element.textContent).toBe('true');
});

test("the files of a site's shape are asked for where the station keeps them", async () => {
  const station = new StationDouble().install();
  // The station answers "Valve" for "valve"; cutting by length still leaves "C:\Site's
  // files\shapes".
  station.files['shapes\\valve\\main.js'] = "C:\\Site's files\\shapes\\Valve\\main.js";
  const init = vi.fn(() => true);
  // Nothing is really imported, so the path needn't exist.
  const load = vi.spyOn(ShapeRegistry.loader, 'load').mockResolvedValue({
    init,
    getViewTemplates: () => ({ valve: '{%SHAPES_PATH%}/valve/open.svg' }),
    createViewModel: () => 'PointParamViewModel',
  });
  const isLoaded = new Promise((resolve) => ShapeRegistry.loadShape('valve', resolve));
  // The station is asked while loadShape runs, before it returns, so it can go before the shape is
  // ready.
  station.remove();
  expect(await isLoaded).toBe(true);
  // The number counts the custom folders known so far, which depends on the tests that ran before.
  expect(load).toHaveBeenCalledWith(expect.stringMatching(/^customShapes\d+\/valve\/main$/));
  const shapesPath = 'file:///C:/Site%27s%20files/shapes';
  expect(init).toHaveBeenCalledWith({ shapesPath });
  expect(document.getElementById('valve')?.textContent).toBe(`${shapesPath}/valve/open.svg`);
});

test('a callback that fails does not make a shape invalid', async () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception');
  addShape('fine');
  ShapeRegistry.loadShape('fine', () => {
    throw new Error('Not mine');
  });
  // The callback fails inside a promise that loadShape doesn't hand out, so the test has to watch
  // for the log call.
  await vi.waitUntil(() => exception.mock.calls.length > 0);
  expect(exception).toHaveBeenCalledWith(expect.any(Error), 'ShapeRegistry::_callbackCatchError');
  expect(ShapeRegistry.isShapeRegistered('fine')).toBe(true);
});
