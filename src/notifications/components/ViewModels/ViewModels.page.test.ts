import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RequestDouble } from '#hosts/server/BusDouble.ts';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { AlarmIconElement } from '#primitives/components/alarmicon/AlarmIconElement.ts';
import { FilterTabsElement } from '#primitives/components/filtertabs/FilterTabsElement.ts';
import { NotifActionRequest, NotifSubscribeRequest } from '#services/wire/generated/Notification.js';
import { ViewModels } from './ViewModels.ts';

const NEW = 0x540;
const ACKNOWLEDGED = 0x740;
const SHELVED = 0x1540;
const ACTIONS: Record<number, string> = { 2: 'ACK', 5: 'SHELVE', 6: 'UNSHELVE' };
const TABS = [
  { name: 'progress', label: 'In progress', filterDef: 'a', color: '#123456', default: 'true' },
  { name: 'x{}body', label: 'Others', filterDef: 'b', color: 'red; } body { display: none', default: '' },
];

let list: ListDouble;
let host: HTMLElement;
let viewModels: ViewModels;
let subscription: RequestDouble;
beforeEach(() => {
  AlarmIconElement.register();
  FilterTabsElement.register();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  list = new ListDouble();
  host = document.createElement('main');
  document.body.append(host);
  viewModels = new ViewModels(list.dataModels, 'SystemAlarm-item-card');
  viewModels.initialise(host);
  list.collection.filters = TABS;
  const last = list.subscribe();
  // Each tab has one of its own, for its count.
  subscription = list.sent('SUBSCRIBE')[0] ?? last;
});
afterEach(() => {
  viewModels.dispose();
  host.remove();
  // What looks after the buttons ends with them.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  // The next press isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

/** A page of the server, from its top: cookies with their alarm words. */
function show(notifications: Record<string, number>, times: Record<string, number> = {}): void {
  answer(subscription, {
    subscriptionId: '1',
    fieldNames: ['Time', 'Description'],
    notifications: Object.entries(notifications).map(([name, state]) => ({
      cookie: String(name.charCodeAt(0)),
      state,
      fields: [
        { valueType: 2, value: { int4: times[name] ?? 0 } },
        { valueType: 1, value: { text: name } },
      ],
    })),
  });
}

const cards = () => [...host.querySelectorAll('li')];
const headlines = () => cards().map((card) => card.querySelector('.notification-headline')?.textContent);
const emptyText = () => host.querySelector('.notificationlist-empty')?.textContent;
const status = () => host.querySelector('[role="status"]')?.textContent;

test('a page comes with its delay; then cards stay, move, come and go with their notifications', async () => {
  vi.advanceTimersByTime(999);
  show({ A: NEW, B: NEW, C: NEW });
  expect(host.childElementCount).toBe(0);
  vi.advanceTimersByTime(1);
  expect(headlines()).toEqual(['A', 'B', 'C']);
  const [a, , c] = cards();
  show({ D: NEW, C: NEW, A: NEW, E: NEW }, { D: 5 });
  expect(headlines()).toEqual(['D', 'C', 'A', 'E']);
  expect(cards().slice(1, 3)).toEqual([c, a]);
  // A page that brings one change touches nothing else.
  const changes = new MutationObserver(() => {});
  changes.observe(host, { subtree: true, childList: true, attributes: true, characterData: true });
  show({ D: NEW, C: ACKNOWLEDGED, A: NEW, E: NEW }, { D: 5 });
  const touched = changes.takeRecords().map(({ target }) => (target as Element).closest('li'));
  expect([...new Set(touched)]).toEqual([c]);
  show({});
  expect(cards()).toEqual([]);
  expect(emptyText()).toBe('No notifications');
});

test('what comes is read out, but not what the operator turns to', () => {
  vi.advanceTimersByTime(1000);
  const news = () => host.querySelector('[role="log"]')?.textContent;
  show({});
  show({ A: NEW }, { A: 60 });
  expect(news()).toBe('A, 1 Jan 1970 12:01AM');
  show({ A: ACKNOWLEDGED, B: NEW, C: NEW }, { A: 60, B: 120, C: 180 });
  expect(news()).toBe('C, 1 Jan 1970 12:03AM; B, 1 Jan 1970 12:02AM');
  list.collection.changePage(5);
  show({ D: NEW }, { D: 600 });
  expect(news()).toContain('C,');
});

test('the keyboard works through the alarms one after the other', async () => {
  vi.advanceTimersByTime(1000);
  const longAgo = vi.spyOn(performance, 'now').mockReturnValue(0);
  show({ A: NEW, B: NEW, C: ACKNOWLEDGED });
  longAgo.mockRestore();
  const button = page.getByRole('button', { name: 'Acknowledge' });
  await expect.element(button.first()).toBeEnabled();
  (button.first().element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(list.bus.last('Notification::ActionNotifications')).toBeDefined();
  const [a, b] = cards();
  show({ A: ACKNOWLEDGED, B: NEW, C: ACKNOWLEDGED });
  expect(document.activeElement).toBe(a);
  show({ B: NEW, C: ACKNOWLEDGED });
  expect(document.activeElement).toBe(b);
  await userEvent.keyboard('{Tab}');
  const focused = document.activeElement;
  expect(focused?.textContent).toBe('Acknowledge');
  show({ C: ACKNOWLEDGED, B: NEW });
  expect(document.activeElement).toBe(focused);
  show({ C: ACKNOWLEDGED });
  expect(document.activeElement, 'the last card, where there is no next one').toBe(cards()[0]);
});

test('the first press of what has moved under the pointer does nothing, also if its page came before the list was drawn', () => {
  show({ A: NEW });
  vi.advanceTimersByTime(2000);
  host.insertAdjacentHTML('afterbegin', '<p style="height: 100px">Not live</p>');
  const press = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 });
  host.querySelector('.notification-progress-button')?.dispatchEvent(press);
  expect(list.bus.requests.filter(({ topic }) => topic.includes('ActionNotifications'))).toEqual([]);
});

/** Later than whatever was pressed before. */
let lastStart = performance.now();

test.each<{
  name: string;
  steps: [time: number, happens: Record<string, number> | string][];
  sent: string[];
}>([
  {
    name: 'an alarm that has just moved under the pointer is not acknowledged by the first press, but by the second',
    steps: [
      [0, 'progress'],
      [100, { B: NEW, C: NEW }],
      [400, 'progress'],
      [780, 'progress'],
      [900, { C: NEW }],
      [1500, 'progress'],
    ],
    sent: ['ACK A', 'ACK B', 'ACK C'],
  },
  {
    name: 'in a flood of alarms, a press counts for one that has been there for a moment',
    steps: [
      [0, { N: NEW, A: NEW }],
      [100, 'progress'],
      [600, { O: NEW, N: NEW, A: NEW }],
      [700, 'progress'],
      [1050, 'progress'],
    ],
    sent: ['ACK O'],
  },
  {
    name: 'a double click only unshelves',
    steps: [
      [0, { A: SHELVED }],
      [600, 'progress'],
      [700, { A: NEW }],
      [800, 'progress'],
      [960, 'progress'],
    ],
    sent: ['UNSHELVE A'],
  },
  {
    name: 'who has acknowledged an alarm can shelve it at once',
    steps: [
      [0, 'progress'],
      [100, { A: ACKNOWLEDGED, B: NEW }],
      [200, 'shelve'],
    ],
    sent: ['ACK A', 'SHELVE A'],
  },
])('$name', ({ steps, sent }) => {
  vi.advanceTimersByTime(1000);
  show({ A: NEW, B: NEW, C: NEW });
  lastStart += 10_000;
  const start = lastStart;
  const clock = vi.spyOn(performance, 'now');
  let now = 0;
  for (const [time, happens] of steps) {
    vi.advanceTimersByTime(time - now);
    now = time;
    clock.mockReturnValue(start + time);
    if (typeof happens !== 'string') {
      show(happens);
      continue;
    }
    const clientX = happens === 'shelve' ? 100 : 0;
    const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX });
    Object.defineProperty(click, 'timeStamp', { value: start + time });
    host.querySelector(`.notification-${happens}-button`)?.dispatchEvent(click);
    list.bus.requests.at(-1)?.replies.complete();
  }
  clock.mockRestore();
  const actions = list.bus.requests
    .filter(({ topic }) => topic.startsWith('Notification::ActionNotifications'))
    .map((request) => request.read(NotifActionRequest));
  expect(
    actions.map(({ action, cookies }) => `${ACTIONS[action]} ${String.fromCharCode(Number(cookies[0]))}`),
  ).toEqual(sent);
});

test('an alarm that stays where it was on screen is acknowledged by the first press', async () => {
  vi.advanceTimersByTime(1000);
  host.style = 'height: 200px; overflow: auto';
  const longAgo = vi.spyOn(performance, 'now').mockReturnValue(0);
  show(Object.fromEntries([...'ABCDEFGHIJ'].map((name) => [name, NEW])));
  longAgo.mockRestore();
  const button = cards()[5]?.querySelector('.notification-progress-button') as HTMLElement;
  button.scrollIntoView({ block: 'center' });
  const { top } = button.getBoundingClientRect();
  await new Promise(requestAnimationFrame);
  show(Object.fromEntries([...'ZABCDEFGHIJ'].map((name) => [name, NEW])));
  expect(button.getBoundingClientRect().top).toBeCloseTo(top, 0);
  button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX: 500 }));
  expect(list.bus.last('Notification::ActionNotifications')).toBeDefined();
});

test('tabs choose what the server sends; their colours bring no rules of their own', async () => {
  vi.advanceTimersByTime(1000);
  const filters = () =>
    list.sent('MODIFY').map((sent) => sent.read(NotifSubscribeRequest).filter?.baseFilter);
  show({ A: NEW });
  await expect.element(page.getByRole('tab', { selected: true })).toHaveAccessibleName('In progress');
  const [, , second] = list.sent('SUBSCRIBE');
  if (second) answer(second, { notifCounts: [{ type: 1, totalFilteredCount: 3 }] });
  const others = page.getByRole('tab', { name: 'Others (3)' });
  await others.click();
  await others.click();
  expect(filters()).toEqual([{ filter: 'b' }]);
  expect(page.getByRole('tab', { name: 'In progress', exact: true }).elements()).toHaveLength(1);
  const colour = getComputedStyle(host.querySelector('.progress-separator') as Element).backgroundColor;
  expect(colour).toBe('rgb(18, 52, 86)');
  const buttonColour = () =>
    getComputedStyle(document.documentElement).getPropertyValue('--recommendation_progress');
  expect(buttonColour()).toBe('#123456');
  expect(getComputedStyle(document.body).display).toBe('block');
  viewModels.dispose();
  expect(buttonColour(), 'of the next display').toBe('');
});

test('old cards are dimmed until the page that was asked for is there, and say so when it does not come', async () => {
  vi.advanceTimersByTime(1000);
  const look = () => ({ isDimmed: host.querySelector('.outdated') !== null, status: status() });
  expect(emptyText()).toBe('Asking the server…');
  show({ A: NEW });
  expect(look()).toEqual({ isDimmed: false, status: '' });
  await page.getByRole('tab', { name: 'Others' }).click();
  expect(look()).toEqual({ isDimmed: true, status: '' });
  subscription.fail();
  expect(look()).toEqual({ isDimmed: true, status: 'Not live' });
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(status()).toBe('');
  // The list asks before its tabs do.
  subscription = list.sent('SUBSCRIBE').at(-3) ?? subscription;
  show({ A: ACKNOWLEDGED });
  expect(look()).toEqual({ isDimmed: false, status: '' });
});

test('a display that names no known card does not read as one without alarms', () => {
  const other = new ViewModels(list.dataModels, 'alarm-card');
  const place = document.createElement('div');
  other.initialise(place);
  vi.advanceTimersByTime(1000);
  show({ A: NEW });
  expect(place.querySelector('.notificationlist-empty')?.textContent).toContain("can't show");
  other.dispose();
});

test('a page can bring templates of its own', () => {
  const own = {
    'app-alarm-item-card': '<li data-bind="text: description"></li>',
    'notificationlist-notification-collection':
      '<ol data-bind="template: { name: listItemTemplate, foreach: notificationViewModels }"></ol>',
  };
  const scripts = Object.entries(own).map(([id, html]) => {
    document.getElementById(id)?.remove();
    const script = Object.assign(document.createElement('script'), { type: 'text/html', id, text: html });
    document.body.append(script);
    return script;
  });
  const other = new ViewModels(list.dataModels, 'App-Alarm-item-card');
  const place = document.createElement('div');
  other.initialise(place);
  vi.advanceTimersByTime(1000);
  show({ A: NEW, B: NEW });
  expect([...place.querySelectorAll('ol > li')].map((card) => card.textContent)).toEqual(['A', 'B']);
  other.dispose();
  for (const script of scripts) script.remove();
});

test('a list that is disposed leaves nothing but the icons', () => {
  const rules = document.head.querySelectorAll('style').length;
  vi.advanceTimersByTime(1000);
  viewModels.dispose();
  expect(host.childElementCount).toBe(0);
  expect(document.head.querySelectorAll('style')).toHaveLength(rules - 1);
  expect(document.querySelectorAll('#symbol-defs symbol#alarm-high')).toHaveLength(1);
});
