/*
 * Runs the alarm icon in a real document and checks its symbol, classes, spoken label, computed
 * colours and blinking. Most tests place an icon with an alarm word, wait for its update and read
 * the result from the use element. Blinking is driven by events: BlinkEvent on the document, or
 * the station's own page element where there is one. Since updates are asynchronous, a change has
 * to be followed by updateComplete before anything is read.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { addStationPageElements, raiseStationElementEvent } from '#hosts/station/pageElements.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import sheet from '#primitives/symbol-defs.svg?raw';
import { AlarmIconElement } from './AlarmIconElement.ts';

/**
 * The three priorities are values of one field and not separate flags: HIGH | URGENT is 0x30
 * again, which is URGENT. ACTIVE can be added to any of them, as in ACTIVE | URGENT, 0x430.
 */
const CRITICAL = 0x40;
const URGENT = 0x30;
const HIGH = 0x20;
const ACTIVE = 0x400;

// Must come before the first createElement, since place relies on updateComplete, which a plain
// unknown element lacks.
beforeAll(() => AlarmIconElement.register());
afterEach(() => {
  document.body.replaceChildren();
  // Environment is shared by all tests, and the last one registers a sheet of its own.
  Environment.register();
});

/**
 * The attributes are set before the icon enters the document, so its first update sees them
 * together.
 */
async function place(attributes: Record<string, string | number> = {}): Promise<AlarmIconElement> {
  const icon = document.createElement('zk-alarmicon') as AlarmIconElement;
  for (const [name, value] of Object.entries(attributes)) icon.setAttribute(name, String(value));
  document.body.append(icon);
  await icon.updateComplete;
  return icon;
}

/**
 * Sends one beat and returns the blink class that the icon then has. An icon that does not listen
 * simply keeps its class, so the result shows whether the beat was heard.
 */
async function blink(icon: AlarmIconElement, isOn: boolean): Promise<string> {
  document.dispatchEvent(new CustomEvent('BlinkEvent', { detail: isOn }));
  await icon.updateComplete;
  return classesOf(icon).find((name) => name.startsWith('blink')) ?? '';
}

const useOf = (icon: Element) => icon.querySelector('use') as SVGUseElement;
const classesOf = (icon: Element) => [...useOf(icon).classList];
const symbolOf = (icon: Element) => useOf(icon).href.baseVal.replace('#', '');

/**
 * Each row is a word with the outcome expected of it; a null label stands for a graphic hidden
 * from screen readers. Some words carry several states to fix which one wins: ACTIVE | 0x1800 |
 * HIGH has both the shelved bit 0x1000 and the questionable bit 0x800, and is drawn as shelved.
 */
const ALARMS = [
  { word: 0, symbol: 'alarm-', classes: 'none rtn unack', label: null },
  {
    word: ACTIVE | URGENT,
    symbol: 'alarm-urgent',
    classes: 'urgent alarm unack',
    label: 'urgent alarm, not acknowledged',
  },
  {
    word: 0x200 | CRITICAL,
    symbol: 'alarm-critical',
    classes: 'critical rtn ack',
    label: 'critical alarm, returned to normal, acknowledged',
  },
  {
    word: ACTIVE | 0x1800 | HIGH,
    symbol: 'alarm-high-shelved',
    classes: 'high-shelved alarm unack',
    label: 'high alarm, shelved, not acknowledged',
  },
  {
    word: ACTIVE | 0x800 | HIGH,
    symbol: 'alarm-high-questionable',
    classes: 'high-questionable alarm unack',
    label: 'high alarm, questionable, not acknowledged',
  },
  {
    word: 0x1200,
    symbol: 'alarm-shelved',
    classes: 'shelved rtn ack',
    label: 'alarm, shelved, returned to normal, acknowledged',
  },
  {
    word: ACTIVE | 0x2000 | URGENT,
    symbol: 'alarm-suppressed',
    classes: 'suppressed alarm unack',
    label: 'urgent alarm, suppressed, not acknowledged',
  },
  {
    word: ACTIVE | 0x2000 | URGENT,
    type: 'recommendation',
    symbol: 'recommendation-urgent',
    classes: 'urgent recommendation unack',
    label: 'urgent recommendation, not acknowledged',
  },
  {
    word: ACTIVE | 0x6900 | URGENT,
    symbol: 'alarm-disabled',
    classes: 'disabled alarm unack questionable-disabled',
    label: 'urgent alarm, disabled, not acknowledged',
  },
  {
    word: 0x80200,
    type: 'ALARM',
    symbol: 'alarm-pointdisabled',
    classes: 'pointdisabled rtn ack',
    label: 'alarm, point disabled, returned to normal, acknowledged',
  },
];

test.each(ALARMS)('alarm word $word as $type: $symbol', async ({ word, type = 'alarm', ...expected }) => {
  const icon = await place({ alarmstate: word, type });
  expect(symbolOf(icon)).toBe(expected.symbol);
  // The blink classes have tests of their own; the others are compared in order.
  expect(classesOf(icon).filter((name) => !name.startsWith('blink'))).toEqual(expected.classes.split(' '));
  const graphic = icon.querySelector('svg[role="img"]');
  expect(graphic?.getAttribute(expected.label ? 'aria-label' : 'aria-hidden')).toBe(expected.label ?? 'true');
});

test('the sheet has every symbol that an icon can ask for', () => {
  const parsed = new DOMParser().parseFromString(sheet, 'image/svg+xml');
  const ids = [...parsed.querySelectorAll('symbol[viewBox]')].map(({ id }) => id);
  const priorities = ['critical', 'urgent', 'high', 'low'];
  // Both lists are sorted, so the order in the sheet is free, but a surplus or doubled symbol
  // fails just as a missing one does.
  expect(ids.toSorted()).toEqual(
    [
      ...priorities
        .flatMap((name) => [name, `${name}-shelved`, `${name}-questionable`])
        .map((name) => `alarm-${name}`),
      ...['shelved', 'suppressed', 'disabled', 'pointdisabled'].map((name) => `alarm-${name}`),
      ...['critical', 'high', 'low', 'shelved'].map((name) => `recommendation-${name}`),
      ...['info', 'confirmable', 'confirmed', 'single-signature', 'double-signature'].map(
        (name) => `message-${name}`,
      ),
    ].toSorted(),
  );
});

test.each([0x400, 0xc00, 0])(
  'an unacknowledged alarm with the status %i is seen to blink',
  async (status) => {
    const icon = await place({ alarmstate: status | HIGH });
    // Reads the computed value, which shows that the style sheet really answers to the class.
    const colour = () => getComputedStyle(useOf(icon)).getPropertyValue('--innerline-stroke');
    const phases = [];
    for (const isOn of [false, true]) phases.push([await blink(icon, isOn), colour()]);
    expect(phases).toEqual([
      ['blinkoff', '#997717'],
      ['blinkon', '#ffc627'],
    ]);
    // Adding 0x200 acknowledges the alarm. The blinking has to end within the update that this
    // causes: updateComplete gives false when an update has set off another.
    icon.alarmState = status | 0x200 | HIGH;
    expect(await icon.updateComplete, 'one update is enough').toBe(true);
    expect(classesOf(icon)).toContain('blinkoff');
    expect(await blink(icon, true)).toBe('blinkoff');
    // The class is blinkoff as in the dark phase above, yet the colour is a third one, so a steady
    // icon does not look like one caught between beats.
    expect(colour()).toBe('#e6b223');
  },
);

// All three words share 0x4100 and differ in two bits: 0x400 for being in alarm and 0x200 for
// acknowledged. So 0x4700 has both, 0x4100 neither and 0x4300 just the second.
test.each([
  { word: 0x4700, fill: '#a0a0a0', name: 'in alarm and acknowledged' },
  { word: 0x4100, fill: '#606060', name: 'returned and not acknowledged' },
  { word: 0x4300, fill: 'transparent', name: 'returned and acknowledged' },
])('a disabled alarm that is $name is filled with $fill', async ({ word, fill }) => {
  const icon = await place({ alarmstate: word | HIGH });
  expect(classesOf(icon)).toContain('disabled');
  expect(getComputedStyle(useOf(icon)).getPropertyValue('--innerline-fill')).toBe(fill);
});

test('an icon without a symbol does not listen for the beat', async () => {
  // The spy is set before the icon is placed, or a listener added by the first update would go
  // unnoticed.
  const subscribe = vi.spyOn(document, 'addEventListener');
  const icon = await place({ alarmstate: 0 });
  expect(subscribe).not.toHaveBeenCalled();
  icon.alarmState = ACTIVE | URGENT;
  await icon.updateComplete;
  expect(await blink(icon, true)).toBe('blinkon');
  subscribe.mockRestore();
});

test('an icon that was moved or taken out and changed blinks again, once it is back', async () => {
  const icon = await place({ alarmstate: ACTIVE | URGENT });
  document.body.append(document.createElement('div'));
  // Appending an element that is already in the document takes it out and puts it back, so it
  // passes through both callbacks.
  document.body.lastElementChild?.append(icon);
  await icon.updateComplete;
  expect(await blink(icon, true)).toBe('blinkon');

  const subscribe = vi.spyOn(document, 'addEventListener');
  icon.remove();
  icon.alarmState = ACTIVE | CRITICAL;
  await icon.updateComplete;
  // A change made outside the document must not add a listener, which would hold on to an icon
  // that may never return.
  expect(subscribe).not.toHaveBeenCalled();
  document.body.append(icon);
  await icon.updateComplete;
  expect(await blink(icon, true)).toBe('blinkon');
  expect(subscribe).toHaveBeenCalledOnce();
  subscribe.mockRestore();
});

test('without blinking, an icon keeps the phase that it was given', async () => {
  // The text "false" still switches blinking off here. The beat sent below is the opposite of the
  // given phase, so an icon that listened would change.
  const icon = await place({ alarmstate: ACTIVE | URGENT, blinkdisabled: 'false', blink: 'on' });
  expect(await blink(icon, false)).toBe('blinkon');
});

test('inside the station its blinking sets the pace', async () => {
  const { page } = addStationPageElements();
  document.body.append(Object.assign(document.createElement('div'), { id: 'StnEvtReflector' }));
  const icon = await place({ alarmstate: ACTIVE | URGENT });
  raiseStationElementEvent(page, 'onblink', { OnBlink: true });
  await icon.updateComplete;
  // The document's beat says off, but the icon stays on because it follows the station's element.
  expect(await blink(icon, false)).toBe('blinkon');
  raiseStationElementEvent(page, 'onblink', { OnBlink: false });
  await icon.updateComplete;
  expect(classesOf(icon)).toContain('blinkoff');
});

test('symbols come from the sheet that the page names, and an old name goes', async () => {
  Environment.register(null, null, 'icons.svg');
  // The word is 0x1420 and gives high-shelved; without 0x1000 it is 0x420 and gives high.
  const icon = await place({ alarmstate: ACTIVE | 0x1000 | HIGH });
  icon.alarmState = ACTIVE | HIGH;
  await icon.updateComplete;
  expect(useOf(icon).href.baseVal).toBe('icons.svg#alarm-high');
  expect(classesOf(icon)).not.toContain('high-shelved');
});
