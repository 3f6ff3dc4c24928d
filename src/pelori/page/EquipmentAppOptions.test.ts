import { afterEach, expect, test, vi } from 'vitest';
// Loading the services library for the first time takes longer than a test may.
import '#pelori/data/ServerDataProvider.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** A page of its own, opened by a mobile app with this host object. */
async function openPage(equipmentPlugin?: object) {
  vi.resetModules();
  vi.stubGlobal('equipmentPlugin', equipmentPlugin);
  const { EquipmentAppOptions } = await import('./EquipmentAppOptions.ts');
  EquipmentAppOptions.loadPluginOptions();
  const { ServerDataProvider } = await import('#pelori/data/ServerDataProvider.ts');
  return { EquipmentAppOptions, ServerDataProvider };
}

test('the host chooses its own transport and hides the shapes that it lacks', async () => {
  const options = JSON.stringify({
    serverDataPlugin: true,
    unsupportedShapes: ['minitrend'],
    usePrimitives: null,
  });
  const { EquipmentAppOptions, ServerDataProvider } = await openPage({ options });
  expect({ ...EquipmentAppOptions }).toMatchObject({ unsupportedShapes: ['minitrend'], usePrimitives: true });
  expect(ServerDataProvider.proxy().isLoaded()).toBe(true);
  expect(ServerDataProvider.corvaneServices).toBeUndefined();
  expect(ServerDataProvider.uninitialise).toBeUndefined();
  ServerDataProvider.proxy().getViewDefinition({});
});

test('the host names some options in its own way; other keys are not its to set', async () => {
  const host = {
    getOptions: () => ({ pageReadyHandler: true, manageSession: false, baseUrl: '/elsewhere' }),
  };
  const { EquipmentAppOptions } = await openPage(host);
  expect({ ...EquipmentAppOptions }).toMatchObject({
    pageReadyPlugin: true,
    manageSession: false,
    baseUrl: '/station',
  });
});

test('options that are not JSON are reported and leave the defaults', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { EquipmentAppOptions } = await openPage({ options: '{serverDataPlugin: true}' });
  expect(report).toHaveBeenCalledOnce();
  expect(EquipmentAppOptions.serverDataPlugin).toBe(false);
});

test('a page without a host connects once, when its data are first asked for', async () => {
  const fetched = vi.fn(async (_url: string) => new Response(null, { status: 401 }));
  vi.stubGlobal('fetch', fetched);
  const { EquipmentAppOptions, ServerDataProvider } = await openPage();
  expect(EquipmentAppOptions.isUsingPlugin()).toBe(false);
  expect(ServerDataProvider.corvaneServices?.()).toBeNull();
  expect(fetched).not.toHaveBeenCalled();
  expect(ServerDataProvider.proxy()).toBe(ServerDataProvider.proxy());
  expect(fetched.mock.calls.map(([url]) => url)).toEqual(['/station/auth/sessioninfo']);
  ServerDataProvider.uninitialise?.();
});
