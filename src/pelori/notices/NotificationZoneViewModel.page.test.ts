import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { NotificationElement } from '#primitives/components/notifications/NotificationElement.ts';
import type { Notice } from './Notice.ts';
import {
  CookieAcceptanceNotification,
  DisconnectedNotification,
  FailedToConnectToServerNotification,
  FailedWriteNotification,
  ListNotification,
  SessionTimeoutNotification,
  UnsupportedViewNotification,
} from './NotificationViewModels.ts';
import { NotificationZoneViewModel } from './NotificationZoneViewModel.ts';
import template from './notificationZone.html?raw';

const NOW = new Date('2026-03-01T12:00:00Z').getTime();
const show = (notice: unknown) => bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, notice as Notice);
const hide = (notice: unknown) => bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, notice as Notice);
const titles = () =>
  page
    .getByRole('alert')
    .elements()
    .map((alert) => alert.querySelector('.title-text')?.textContent);

let zone: NotificationZoneViewModel;
beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date', 'setInterval', 'clearInterval'] });
  NotificationElement.register();
  zone = new NotificationZoneViewModel();
  document.body.innerHTML = template;
  ko.applyBindings(zone, document.body);
});
afterEach(() => {
  for (const notice of zone.notifications()) hide(notice);
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.useRealTimers();
});

test('shows each kind of notice once, in the order of arrival, until any notice of its kind withdraws it', async () => {
  show(new FailedToConnectToServerNotification());
  show(new UnsupportedViewNotification('Costs in $& at <b>A</b>'));
  show(new FailedToConnectToServerNotification());
  show({ ...new UnsupportedViewNotification(''), sourceId: 'other', title: '' });
  show(null);
  await vi.waitFor(
    () => expect(titles()).toEqual(['Cannot connect to server', 'Costs in $& at <b>A</b> cannot be shown']),
    10_000,
  );
  expect(zone.isNotificationVisible()).toBe(true);

  hide(new FailedToConnectToServerNotification());
  hide('unknown');
  hide(undefined);
  expect(zone.notifications()).toHaveLength(1);
  hide(zone.notifications()[0]?.sourceId);
  expect(zone.isNotificationVisible()).toBe(false);
  expect(new UnsupportedViewNotification('').title).toBe('This page cannot be shown');
});

test('the latest news of a list or a written value takes the place of what was told before', () => {
  const told = () => zone.notifications().map(({ title }) => title);
  show(new ListNotification('L1', 'Day could not be saved', 'changedListHelp'));
  show(new FailedWriteNotification('write P1.SP', 'Set Point of P1', '65', 1));
  show(new ListNotification('L1', 'Day has been renamed or deleted', 'lostListHelp'));
  show(new FailedWriteNotification('write P1.SP', 'Set Point of P1', '70', 1));
  expect(told()).toEqual(['Day has been renamed or deleted', 'Set Point of P1: 70 was not confirmed']);
});

test('a lost connection counts from its first report, and no clock outlives its notice', async () => {
  show(new DisconnectedNotification(NOW - 45_000));
  vi.advanceTimersByTime(50_000);
  show(new DisconnectedNotification());
  await expect.element(page.getByText('Last updated 1 minute ago. Attempting to reconnect...')).toBeVisible();
  expect(vi.getTimerCount()).toBe(1);
  hide(new FailedToConnectToServerNotification());
  expect(vi.getTimerCount()).toBe(1);
  hide(zone.notifications()[0]);
  expect(vi.getTimerCount()).toBe(0);
});

test('an expiring session counts down to zero and is answered by keyboard', async () => {
  const onContinue = vi.fn();
  const onLogout = vi.fn();
  show(new SessionTimeoutNotification(NOW + 60_000, onContinue, onLogout));
  await expect.element(page.getByText('automatically logged out in 60 seconds')).toBeVisible();
  vi.advanceTimersByTime(61_000);
  await expect.element(page.getByText('automatically logged out in 0 seconds')).toBeVisible();

  const stay = page.getByRole('button', { name: 'Stay Logged In' });
  (stay.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(onContinue).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Tab}{Enter}');
  expect(onLogout).toHaveBeenCalledOnce();
  expect(onContinue).toHaveBeenCalledOnce();
});

test.each([
  { statement: 'https://plant.example/privacy', links: ['https://plant.example/privacy'] },
  { statement: 'javascript:top.hacked=1', links: [] },
  { statement: '', links: [] },
])('the cookie notice for the privacy statement "$statement" has the links $links', async (row) => {
  Constants.URL_PRIVACY_STATEMENT = row.statement;
  try {
    const onAccept = vi.fn();
    show(new CookieAcceptanceNotification(onAccept));
    await page.getByRole('button', { name: 'Click here to never show this message again' }).click();
    expect(onAccept).toHaveBeenCalledOnce();
    const links = page.getByRole('link').elements() as HTMLAnchorElement[];
    expect(links.map(({ href }) => href)).toEqual(row.links);
  } finally {
    Constants.URL_PRIVACY_STATEMENT = '';
  }
});

test('a notice that its reader closes goes, and its owner hears of it', async () => {
  const onClose = vi.fn();
  const notice: Notice = Object.assign(new UnsupportedViewNotification('Trend'), {
    isClosable: true,
    onClose,
  });
  show(notice);
  await page.getByRole('button', { name: 'Close' }).click();
  expect(onClose).toHaveBeenCalledOnce();
  expect(zone.notifications()).toEqual([]);
});

test('a page that is loaded anew tells once more which values were not written, and only there', () => {
  const told = () => new NotificationZoneViewModel().notifications().map(({ title }) => title);
  const leaveFor = (address: string) => {
    bus.publish(Constants.TOPIC_RELOAD, address);
    show(new FailedWriteNotification('write P1.SP', 'Set Point of P1', '55', 1));
    window.dispatchEvent(new Event('pagehide'));
  };
  show(new FailedToConnectToServerNotification());
  leaveFor('http://elsewhere/');
  expect(told()).toEqual([]);
  leaveFor(location.href);
  expect(told()).toEqual(['Set Point of P1: 55 was not confirmed']);
  expect(told()).toEqual([]);
});
