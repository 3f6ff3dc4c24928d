import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { BannerViewModel, FooterViewModel } from './BannerViewModel.ts';
import { TabularViewModel } from './TabularViewModel.ts';

const PART = { name: 'Key values', columnDefinition: [{ name: 'Name', elementType: 'alphanumeric' }] };

let server: ServerDataDouble;
const banners: BannerViewModel[] = [];

beforeEach(() => {
  server = new ServerDataDouble();
  vi.spyOn(ShapeRegistry, 'isShapeRegistered').mockReturnValue(true);
  ViewModelSelector.addViewModelType('alphanumeric', PointParamViewModel);
});
afterEach(() => {
  for (const banner of banners.splice(0)) banner.destroy();
  vi.restoreAllMocks();
});

function makeBanner(part: object = {}, banner = new BannerViewModel()): BannerViewModel {
  banners.push(banner);
  banner.setConfig({ autoSubscribe: true });
  banner.initialise({ ...PART, ...part });
  return banner;
}

test('shows one row, and tells the commands of its cells where they stand', () => {
  const banner = makeBanner();
  expect(banner.bannerTitle()).toBe('Summary');
  const reply = server.replyTo('createTableCursor');
  expect(server.takeRequests()[0]?.slice(-2)).toEqual([0, 1]);
  reply('Cursor1', { totalRows: 1, rows: [{ index: 0, completeData: true, cells: [{}] }] });
  const [cell] = banner.rowViewModels()[0]?.cellViewModels() ?? [];
  expect((cell as PointParamViewModel).command.parentContext?.type).toBe('NavigationFrom_BannerTable');
  expect(makeBanner({ label: 'Pump 1', expanded: 'false' }).bannerTitle()).toBe('Pump 1');
  expect(server.takeRequests()[0]?.slice(-2)).toEqual([0, 0]);
});

test('a footer comes back after a filter for another table, and ends with its own', () => {
  const table = new TabularViewModel();
  table.footerViewModel(makeBanner({ name: 'Totals' }, new FooterViewModel()));
  server.replyTo('createTableCursor')('Cursor7', { totalRows: 0, rows: [] });
  server.takeRequests();
  for (const [command, windowSize] of [
    [{ name: 'Tanks', isReset: true }, 0],
    [{ isReset: true }, 1],
  ] as const) {
    bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command });
    const reply = server.replyTo('updateTableCursor');
    expect(server.takeRequests().map((request) => request.at(-1))).toEqual([windowSize]);
    reply({ totalRows: 0, rows: [] });
  }
  bus.clear(Constants.TOPIC_FILTER_SHORTCUT);
  table.destroy();
  expect(server.takeRequests()).toEqual([['destroyCursor', 'Cursor7']]);
});
