/*
 * Walks through displays again and again and compares what the page holds before and after: bus
 * listeners by topic, station subscriptions, timers and DOM nodes. A leak shows as a count that
 * rises in every round, while a rise from late loading settles. Both cases run on one application,
 * with a station double installed and a plant served within the page.
 */
import { beforeAll, expect, test, vi } from 'vitest';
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

/**
 * The order matters: the second case takes the last two entries, which have to be areas.
 */
const DISPLAYS = [
  { point: 'pumpwg030sup001' },
  { point: 'pumpwg030sup001', view: 'trend' },
  { point: '$OIL', view: 'alarms' },
  { point: 'Elements' },
  { point: 'Elements', view: 'summary' },
  { point: '$OIL' },
];

/** The browser may still hold a few nodes of what was there last. A section has more. */
const FEW_NODES = 20;

let app: EquipmentApp;

beforeAll(async () => {
  new StationDouble().install();
  GenericDataProvider.initialise();
  EquipmentAppOptions.manageSession = false;
  serveInPage(withElements(connectPage(new Plant())));
  await openPage(equipmentPage);
  // Without this the browser reports no metrics, and the node count would fall back to 0 and hide
  // any growth.
  await cdp().send('Performance.enable');
  stopClock();
  app = new EquipmentApp();
  app.run();
});

/** What the page keeps going, and what it can't forget. */
async function held(): Promise<Record<string, number>> {
  // Collected first, so that nodes which merely wait for the collector don't count as held.
  await cdp().send('HeapProfiler.collectGarbage');
  const { metrics } = await cdp().send('Performance.getMetrics');
  // Each topic has a key of its own, so a failure names the topic whose listeners have piled up.
  return {
    ...Object.fromEntries([...bus['listeners']].map(([topic, { size }]) => [topic, size])),
    'points of the station': GenericDataProvider.subscriptions.size,
    timers: vi.getTimerCount(),
    nodes: metrics.find(({ name }) => name === 'Nodes')?.value ?? 0,
  };
}

test.each([
  { name: 'displays of all kinds', displays: DISPLAYS },
  { name: 'areas, where what is around the tables stays', displays: DISPLAYS.slice(-2) },
])('whatever a display listens to, observes or waits for ends with it: $name', async ({ displays }) => {
  const see = async (stay: number) => {
    for (const display of displays) {
      app.rootViewModel.navigateTo(display);
      await pass(stay);
    }
  };
  const findGrowth = async () => {
    const before = await held();
    // At first, each is left before it has all that it asks for.
    await see(50);
    // The second walk stays long enough for answers to arrive, so one comparison covers both hasty
    // and patient operators.
    await see(EXCHANGE);
    const after = await held();
    // Any rise counts, except that nodes have an allowance of 20: from 900 to 920 passes, 921 is
    // reported. A topic that wasn't there before counts from 0.
    const isMore = ([name, count]: [string, number]) =>
      count > (before[name] ?? 0) + (name === 'nodes' ? FEW_NODES : 0);
    return Object.entries(after).filter(isMore);
  };
  // This walk comes before the first count, so that what displays load once isn't taken for
  // growth.
  await see(EXCHANGE);
  // There are at most four measurements, this one and three more, and the first without growth
  // ends them.
  let growth = await findGrowth();
  // What is never freed grows every time, unlike what was only loaded late.
  for (let round = 0; round < 3 && growth.length > 0; round++) growth = await findGrowth();
  expect(growth).toEqual([]);
});
