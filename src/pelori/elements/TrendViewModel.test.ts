import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type DirectDataSubscription, GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { TrendViewModel } from './TrendViewModel.ts';

let subscribed: DirectDataSubscription[][];
const unsubscribe = vi.spyOn(GenericDataProvider, 'unsubscribe');

beforeEach(() => {
  subscribed = [];
  vi.spyOn(GenericDataProvider, 'subscribe').mockImplementation((list) => {
    subscribed.push(list as DirectDataSubscription[]);
  });
  unsubscribe.mockReset();
});
afterEach(() => vi.mocked(GenericDataProvider.subscribe).mockRestore());

const plot = (param: string, format: object = {}) => ({
  source: { point: 'PUMP', param, value: { data: 1 } },
  format: { parameterOffset: 2, parameterOffsetCount: 3, ...format },
});

test('each place in the histories is a sample, and only other histories are subscribed anew', async () => {
  const trend = new TrendViewModel(['plot1', 'plot2'], ['alpha']);
  const cells = { plot1: plot('PVH1M'), plot2: plot('SPH1M'), alpha: plot('PV') };
  trend.onDataUpdate(cells, null, true);
  trend.onDataUpdate(cells, null, true);
  expect(subscribed.length).toBe(1);
  expect(subscribed[0]?.map(({ param, parameterIndex }) => `${param} ${parameterIndex}`)).toEqual(
    ['PVH1M', 'SPH1M', 'PVH1M', 'PVH1M'].flatMap((param) => [2, 3, 4].map((offset) => `${param} ${offset}`)),
  );
  const send = (index: number, data: unknown) =>
    subscribed[0]?.[index]?.onDataUpdate({
      source: { value: { data }, rangeLow: { data: 5 }, rangeHigh: {} },
    });
  send(0, 7);
  send(6, new Date('2000-01-01T14:30'));
  send(9, new Date('2026-07-01T00:00'));
  const [sample] = trend.samples();
  expect(sample?.plot1?.source.value()).toBe(7);
  await expect.poll(() => sample?.datetime?.source.value()).toEqual(new Date('2026-07-01T14:30'));

  trend.onDataUpdate({ plot2: plot('') });
  expect(unsubscribe).toHaveBeenLastCalledWith(subscribed[0]);
  expect(subscribed[1]).toHaveLength(9);
  expect(Object.keys(trend.samples()[0] ?? {})).toEqual(['plot1', 'time', 'date', 'datetime']);
  trend.dispose();
  expect(unsubscribe).toHaveBeenLastCalledWith(subscribed[1]);
});

test('the value axis has room for every plot, unless one of them scales itself', () => {
  const trend = new TrendViewModel(['plot1', 'plot2']);
  trend.onDataUpdate({ plot1: plot('PV', { visibleRangeLow: 0, visibleRangeHigh: 0 }), plot2: plot('SP') });
  const data = { value: {}, rangeLow: { data: 5 }, rangeHigh: { data: 90 } };
  subscribed[0]?.[3]?.onDataUpdate({ source: data });
  expect({ low: trend.rangeMin(), high: trend.rangeMax() }).toEqual({ low: 0, high: 90 });
  trend.onDataUpdate({ plot2: { format: { autoScaleTrend: 'true' } } });
  expect({ low: trend.rangeMin(), high: trend.rangeMax() }).toEqual({ low: null, high: null });
});

test('a wrong number of samples does not fill the page', () => {
  const trend = new TrendViewModel(['plot1']);
  trend.onDataUpdate({ plot1: plot('PV', { parameterOffsetCount: 4_294_967_295 }) }, null, true);
  expect(trend.samples()).toHaveLength(10_000);
});

test('without a history nothing is subscribed', () => {
  const trend = new TrendViewModel(['plot1', 'plot2']);
  trend.onDataUpdate({ plot1: plot('', {}) }, null, true);
  trend.hide();
  expect(subscribed).toEqual([]);
  expect(trend.samples()).toEqual([]);
  expect(trend.rangeMin()).toBeNull();
});
