import '#pelori/app/sysEquipmentDark.css';
import ko from 'knockout';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PageStation } from '#hosts/server/PageStation.ts';
import type { LimitsTrend } from '#limitstrend/element/LimitsTrend.ts';
import { RuntimeFlagsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import trendContainer from '#pelori/content/trendContainer.html?raw';
import { CorvaneServicesProxy } from '#pelori/data/CorvaneServicesProxy.ts';
import { PointHistoryProvider } from '#pelori/data/PointHistoryProvider.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import cardList from '#pelori/tables/cardList.html?raw';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';

let station: PageStation;
let library: GRPCWebCorvaneServicesPelori;
let proxy: CorvaneServicesProxy;
const sections = ko.observableArray<ContentViewModelBase>();
/** The first trend loads all its modules, for which a busy machine takes a while. */
const eventually = (assertion: () => unknown) => vi.waitFor(assertion, 120_000);

beforeAll(async () => {
  // The trend tells a lot.
  for (const level of ['debug', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  station = await PageStation.start();
  EquipmentAppOptions.corvaneServicesUrl = `${station.url}/station/data`;
  EquipmentAppOptions.sessionInfoUrl = `${station.url}/station/auth/sessioninfo`;
  library = new GRPCWebCorvaneServicesPelori();
  proxy = new CorvaneServicesProxy(library);
  vi.spyOn(ServerDataProvider, 'proxy').mockReturnValue(proxy);
  BindingsRegistry.register();
  ComposerViewModelSelector.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.body.innerHTML = `${cardList}${trendContainer}
    <main style="height: 40rem" data-bind="foreach: sections"><!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko --></main>`;
  ko.applyBindings({ sections });
  await eventually(() => expect(proxy.isLoaded()).toBe(true));
});
afterAll(async () => {
  library.dispose();
  await station.stop();
  vi.restoreAllMocks();
});

test('an operator follows the last hour of a pump, and holds it', async () => {
  const view = await new Promise<ViewDefinitionRecord | null>((resolve) => {
    proxy.getViewDefinition({ point: 'pumpwg030sup001', view: 'trend' }, {}, (_id, definition) =>
      resolve(definition),
    );
  });
  const section = ComposerViewModelSelector.createViewModel('trend');
  section?.initialise(view?.pageParts?.[0] ?? {});
  if (section) sections.push(section);

  await eventually(() => expect(document.body.textContent).toContain('Flowing Temperature'));
  const trend = document.querySelector('zk-limits-trend') as LimitsTrend;
  const { limitsTrendDataModel: model } = trend;
  const shownRows = () =>
    model.trazel?.rows?.filter(([time]) => Number(time) >= Number(model.timeData.leftDate));
  await eventually(() => expect(shownRows()).toHaveLength(721));
  expect(model.dataCache.getTraceDataCache(0)?.getCurrentValue()).toBeGreaterThan(300);
  const { rightDate } = model.timeData;
  await eventually(() => expect(model.timeData.rightDate).toBeGreaterThan(rightDate ?? 0));

  // An upset stays on view.
  const sample = [[Date.now() + 1000, 0], [9000], [0], [0]];
  Object.assign(trend, { dataValue: [RuntimeFlagsEnum.RealTimeUpdate, [0], sample] });
  await eventually(() => expect(model.trazel?.yRanges[0]?.[1]).toBeGreaterThan(9000));

  await page.getByRole('button', { name: 'Pause live updates' }).click();
  await expect.element(page.getByRole('button', { name: 'Resume live updates' })).toBeVisible();
  const dispose = vi.spyOn(trend, 'dispose');
  for (const gone of sections.removeAll()) gone.destroy();
  expect(dispose).toHaveBeenCalledOnce();
});

test('a host without histories says so in the place of the trend', () => {
  vi.spyOn(PointHistoryProvider, 'isAvailable', 'get').mockReturnValueOnce(false);
  const section = ComposerViewModelSelector.createViewModel('trend') as ContentViewModelBase;
  section.initialise({ trendDefinition: {} });
  sections.push(section);
  expect(document.querySelector('main')?.textContent?.trim()).toBe('Trends can’t be shown in this app');
  sections.removeAll();
});
