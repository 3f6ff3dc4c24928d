/*
 * Drives the equipment page inside a mobile host double whose messages pass through a shared fault
 * source before they reach the page. The page is opened and started once, so the runs for the
 * three seeds follow one another on the same live application. Each run first navigates through
 * the displays under faults, then navigates again and expects the text of each display on arrival
 * and after another spell of faults.
 */
import './sysEquipmentMobile.css';
import { beforeAll, expect, test } from 'vitest';
import { soon, stopClock } from '#hosts/faults/clock.ts';
import { Faults } from '#hosts/faults/Faults.ts';
import { openPage } from '#hosts/faults/openPage.ts';
import { withElements } from '#hosts/faults/withElements.ts';
import { MobileHostDouble } from '#hosts/mobile/MobileHostDouble.ts';
import { plantAnswers } from '#hosts/mobile/plantAnswers.ts';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import mobilePage from '/displays/sysEquipmentMobile.html?raw';
import { EquipmentApp } from './EquipmentApp.ts';

/** Each with a text that it shows at last. */
const DISPLAYS = [
  { context: { point: '$OIL' }, text: 'Static Pressure' },
  { context: { point: 'pumpwg030sup001' }, text: 'Automatic' },
  { context: { point: '$OIL', view: 'alarms' }, text: 'Clean the separator' },
  { context: { point: 'Elements' }, text: 'stsststxt' },
];

let faults: Faults;

class FaultyApp extends MobileHostDouble {
  override publish(topic: string, message: object): void {
    // The faults change the record in place, so they get a deep copy and the sender's own object
    // stays as it was.
    const record = structuredClone(message);
    faults.spoil(topic, record);
    super.publish(topic, record);
  }
}
const mobileApp = new FaultyApp(plantAnswers(withElements(connectPage(new Plant()))));

// biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
const shown = () => document.querySelector('main')?.innerText;

beforeAll(async () => {
  // `publish` reads this for each message, so it has to exist before the host can send anything.
  faults = new Faults();
  mobileApp.install();
  EquipmentAppOptions.loadPluginOptions();
  await openPage(mobilePage);
  stopClock();
  new EquipmentApp().run();
  await soon(() => expect(shown()).toContain('Static Pressure'));
});

test.each([1, 2, 3])('whatever a mobile app sends, the next sane record is shown (seed %i)', async (seed) => {
  // Nothing is expected here: amid faults the page may show anything, and only what comes after
  // them counts.
  for (const { context } of DISPLAYS) await faults.during(() => mobileApp.navigate(context), seed);
  for (const { context, text } of DISPLAYS) {
    mobileApp.navigate(context);
    await soon(() => expect(shown()).toContain(text));
    // Live values
    await faults.during(() => {}, seed);
    // No navigation happened during this spell, so the text has to be there without a new request
    // from the operator.
    await soon(() => expect(shown()).toContain(text));
  }
});
