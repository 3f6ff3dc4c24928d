/*
 * Runs the equipment page against a plant served within the page, with each reply passing through
 * a shared fault source. The start-up visits the displays and remembers their visible text as a
 * reference. Each seeded run visits them under faults, then expects each to match its reference
 * again. At the end it presses controls, loads the asset model and restores a spoiled state under
 * faults, after which the area must look right once more. Application and faults are shared, so a
 * run starts from whatever the one before has left.
 */
import './sysEquipmentDark.css';
import { map } from 'rxjs';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { pass, soon, stopClock } from '#hosts/faults/clock.ts';
import { EXCHANGE, Faults } from '#hosts/faults/Faults.ts';
import { openPage } from '#hosts/faults/openPage.ts';
import { withElements } from '#hosts/faults/withElements.ts';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Notifications } from '#hosts/plant/Notifications.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { messageType } from '#hosts/server/Script.ts';
import { serveInPage } from '#hosts/server/serveInPage.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import equipmentPage from '/displays/sysEquipment.html?raw';
import { EquipmentApp } from './EquipmentApp.ts';

/**
 * A constant of its own, since `looks` finds a display by object identity; an equal literal would
 * find nothing.
 */
const AREA = { point: '$OIL' };
const DISPLAYS = [
  AREA,
  { point: 'pumpwg030sup001' },
  { point: 'pumpwg030sup001', view: 'trend' },
  { point: '$OIL', view: 'alarms' },
  { point: 'Elements' },
  { point: 'Elements', view: 'summary' },
];

let faults: Faults;
let app: EquipmentApp;
/** What each display shows while nothing is wrong. */
const looks = new Map<object, string>();

/** Spoils a reply as far as the wire can carry it. */
function spoil(reply: Any): Any {
  // Keeps what follows the last dot or slash: `a/b.Reply` gives `Reply`.
  const name = reply.type_url.replace(/^.*[./]/, '');
  const type = messageType(name);
  const record = type.decode(reply.value);
  // Some replies carry their content as JSON text in one of these members. That text is parsed, so
  // that the faults reach the fields within it and not just the string as a whole.
  const text = ['def', 'updateInfo'].find((member) => record[member]);
  const content = text ? JSON.parse(`${record[text]}`) : record;
  faults.spoil(name, content);
  try {
    return { ...reply, value: type.encode(text ? { ...record, [text]: JSON.stringify(content) } : content) };
  } catch {
    // The encoder may refuse a spoiled value that doesn't fit its type; the reply then goes out as
    // it came.
    return reply;
  }
}

const navigate = (display: { point: string; view?: string }) => app.rootViewModel.navigateTo(display);
/**
 * Does nothing when no element matches, which may well happen amid faults.
 */
const press = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
/**
 * Runs of white space count as one space, so that two looks are compared by their words and not by
 * their line breaks.
 */
const shown = () =>
  [...document.querySelectorAll<HTMLElement>('h1, #mainContent')]
    // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
    .map(({ innerText }) => innerText.replace(/\s+/g, ' '))
    .join();

/** Animated numbers are there at once. */
const setReducedMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });

beforeAll(async () => {
  // The plant stands still, so that a display always looks the same.
  vi.spyOn(Plant.prototype, 'now').mockReturnValue(1.8e9);
  vi.spyOn(Notifications.prototype as unknown as { changeOldest(): void }, 'changeOldest').mockReturnValue();
  await setReducedMotion('reduce');
  faults = new Faults();
  EquipmentAppOptions.manageSession = false;
  const server = withElements(connectPage(new Plant()));
  // Only the stream of replies is spoiled. The plant behind it keeps its values, so a later reply
  // can bring the right look back.
  serveInPage({ send: (...request) => server.send(...request).pipe(map(spoil)) });
  await openPage(equipmentPage);
  stopClock();
  app = new EquipmentApp();
  app.run();
  for (const display of DISPLAYS) {
    navigate(display);
    // Each display gets the time of an exchange before its text is remembered. A look taken too
    // early would become the reference for every later comparison.
    await pass(EXCHANGE);
    looks.set(display, shown());
  }
});
afterAll(() => setReducedMotion(''));

test.each([1, 2, 3])('whatever a server sends, the next sane record is shown (seed %i)', async (seed) => {
  // Compares the whole text and not a part of it, so a single wrong value that outlasts the faults
  // fails the test.
  const isShown = (display: object) => soon(() => expect(shown()).toBe(looks.get(display)));
  for (const display of DISPLAYS) await faults.during(() => navigate(display), seed);
  for (const display of DISPLAYS) {
    navigate(display);
    await isShown(display);
    // Live values
    await faults.during(() => {}, seed);
    await isShown(display);
  }

  navigate(AREA);
  await isShown(AREA);
  await faults.during(() => press('td [role="link"]'), seed);
  await faults.during(() => press('.nextPrev button:enabled'), seed);
  await faults.during(() => EquipmentListProvider.getAssetModel(), seed);
  await faults.during(() => {
    // The round trip through JSON gives a detached plain copy, so spoiling it leaves the live view
    // models alone.
    const composerViewModel = JSON.parse(JSON.stringify(app.rootViewModel.getState()));
    faults.spoil('saved state', composerViewModel);
    app._restoreStateObject({ documentTitle: '', composerViewModel }, null);
  }, seed);
  // A spoiled state may have led anywhere, so the area is opened anew before its look is compared.
  navigate(AREA);
  await isShown(AREA);
});
