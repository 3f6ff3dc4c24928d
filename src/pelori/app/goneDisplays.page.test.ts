import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { pass, stopClock } from '#hosts/faults/clock.ts';
import { EXCHANGE } from '#hosts/faults/Faults.ts';
import { openPage } from '#hosts/faults/openPage.ts';
import { withElements } from '#hosts/faults/withElements.ts';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { serveInPage } from '#hosts/server/serveInPage.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import equipmentPage from '/displays/sysEquipment.html?raw';
import { EquipmentApp } from './EquipmentApp.ts';

const DISPLAYS = [
  { point: 'pumpwg030sup001' },
  { point: 'pumpwg030sup001', view: 'trend' },
  { point: '$OIL', view: 'alarms' },
  { point: 'Elements' },
  { point: 'Elements', view: 'summary' },
  { point: '$OIL' },
];

/** What the page keeps going, and what it can't forget. */
async function held(): Promise<Record<string, number>> {
  await cdp().send('HeapProfiler.collectGarbage');
  const { metrics } = await cdp().send('Performance.getMetrics');
  return {
    ...Object.fromEntries([...bus['listeners']].map(([topic, { size }]) => [topic, size])),
    'points of the station': GenericDataProvider.subscriptions.size,
    timers: vi.getTimerCount(),
    nodes: metrics.find(({ name }) => name === 'Nodes')?.value ?? 0,
  };
}

test('whatever a display listens to, observes or waits for ends with it', async () => {
  new StationDouble().install();
  GenericDataProvider.initialise();
  EquipmentAppOptions.manageSession = false;
  serveInPage(withElements(connectPage(new Plant())));
  await openPage(equipmentPage);
  await cdp().send('Performance.enable');
  stopClock();
  const app = new EquipmentApp();
  app.run();
  const seeAll = async (stay: number) => {
    for (const display of DISPLAYS) {
      app.rootViewModel.navigateTo(display);
      await pass(stay);
    }
  };
  await seeAll(EXCHANGE);
  const before = await held();
  // At first, each is left before it has all that it asks for.
  await seeAll(50);
  await seeAll(EXCHANGE);
  // The browser may take its time to free what is gone.
  await vi.waitFor(async () => {
    const more = Object.entries(await held()).filter(([name, count]) => count > (before[name] ?? 0));
    expect(more).toEqual([]);
  }, 10_000);
});
