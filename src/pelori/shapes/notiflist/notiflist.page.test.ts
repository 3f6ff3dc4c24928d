import '#pelori/app/sysEquipmentDark.css';
import ko from 'knockout';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PLANT_PARTS, TABS } from '#hosts/plant/notificationParts.ts';
import { PageStation } from '#hosts/server/PageStation.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import notificationList from '#pelori/content/notificationList.html?raw';
import { CorvaneServicesProxy } from '#pelori/data/CorvaneServicesProxy.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import pagination from '#pelori/tables/pagination.html?raw';
import sortControl from '#pelori/tables/sortControl.html?raw';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';

let station: PageStation;
let library: GRPCWebCorvaneServicesPelori;
const sections = ko.observableArray<ContentViewModelBase>();

beforeAll(async () => {
  station = await PageStation.start();
  EquipmentAppOptions.corvaneServicesUrl = `${station.url}/station/data`;
  EquipmentAppOptions.sessionInfoUrl = `${station.url}/station/auth/sessioninfo`;
  library = new GRPCWebCorvaneServicesPelori();
  const proxy = new CorvaneServicesProxy(library);
  vi.spyOn(ServerDataProvider, 'proxy').mockReturnValue(proxy);
  vi.spyOn(ServerDataProvider, 'corvaneServices', 'get').mockReturnValue(() => library);
  BindingsRegistry.register();
  ComposerViewModelSelector.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.body.innerHTML = `${notificationList}${pagination}${sortControl}
    <main data-bind="foreach: sections"><!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko --></main>`;
  ko.applyBindings({ sections });
  await vi.waitFor(() => expect(proxy.isLoaded()).toBe(true), 10_000);
});
afterAll(async () => {
  for (const section of sections.removeAll()) section.destroy();
  library.dispose();
  await station.stop();
  vi.restoreAllMocks();
});

const headlines = () =>
  [...document.querySelectorAll('.notification-headline')].map((line) => line.textContent);
const eventually = (assertion: () => unknown) => vi.waitFor(assertion, 10_000);

test('an operator works through the system alarms of a running plant', async () => {
  const section = ComposerViewModelSelector.createViewModel('notificationList');
  if (!section) throw new Error('No section for a notification list');
  // Without a default filter, the list starts with all alarms.
  const configuredFilters = TABS.map((tab) => ({ ...tab, default: '' }));
  section.initialise({ ...PLANT_PARTS[0], configuredFilters, initialPageSize: 2 }, null, null);
  sections.push(section);
  const title = page.getByRole('button', { name: 'System alarms (3)' });
  await eventually(() => expect(title.elements()).toHaveLength(1));
  await eventually(() => expect(headlines()).toEqual(['Server redundancy lost', 'Disk nearly full']));
  const cards = [...document.querySelectorAll('li')];
  const [first] = cards;

  // A card shows its buttons only under the pointer. Elsewhere a click must go through them, to the card.
  await page.getByRole('tab', { name: 'New' }).hover();
  const box = first?.querySelector('.notification-shelve-button')?.getBoundingClientRect() ?? new DOMRect();
  const hit = document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2);
  expect(hit?.closest('li')).toBe(first);
  expect(hit?.closest('button')).toBeNull();

  const answer = async (name: string) => {
    await page.getByRole('listitem').first().hover();
    // What has only just come there takes no press.
    await new Promise((resolve) => setTimeout(resolve, 400));
    await page.getByRole('button', { name }).first().click();
  };
  await answer('Acknowledge');
  await eventually(() => expect(first?.querySelector('.ack')).not.toBeNull());
  await eventually(() =>
    expect(page.getByRole('tab', { name: 'Acknowledged (1)' }).elements()).toHaveLength(1),
  );
  await answer('Shelve');
  await eventually(() => expect(first?.querySelector('.high-shelved')).not.toBeNull());
  await expect.element(page.getByRole('button', { name: 'Unshelve' })).toBeEnabled();
  expect([...document.querySelectorAll('li')]).toEqual(cards);

  await page.getByRole('button', { name: 'Next page' }).click();
  await eventually(() => expect(headlines()).toEqual(['Controller not answering']));
  const pageNumber = () => document.querySelector('[aria-current="page"]')?.textContent;
  expect(pageNumber()).toBe('2');
  (page.getByRole('tab', { name: 'Shelved (1)' }).element() as HTMLElement).click();
  // The operator may go on before the server has answered.
  expect(pageNumber()).toBe('1');
  await eventually(() => expect(headlines()).toEqual(['Server redundancy lost']));
  await answer('Unshelve');
  await eventually(() => expect(headlines()).toEqual([]));
  await expect.element(page.getByText('No notifications')).toBeVisible();
}, 60_000);
