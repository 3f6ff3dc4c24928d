import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { MobileAnswers } from '#hosts/mobile/MobileAnswers.ts';
import { MobileHostDouble } from '#hosts/mobile/MobileHostDouble.ts';
import { plantAnswers } from '#hosts/mobile/plantAnswers.ts';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';
import { bus, type Messages, type Topic } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { NotifActionType, NotifSubscribeType } from '#services/wire/generated/Notification.js';
import { ErrorState } from '#services/wire/generated/PointData.js';
import { PAGE_BUS } from './EquipmentPlugin.ts';
import { EquipmentPluginProxy } from './EquipmentPluginProxy.ts';
import type { TableDataUpdateMessage } from './PublishedCursor.ts';

let app: MobileHostDouble;
function startApp(answers?: MobileAnswers): EquipmentPluginProxy {
  app = new MobileHostDouble(answers).install();
  return EquipmentPluginProxy.proxy();
}

beforeEach(() => vi.stubGlobal(PAGE_BUS, bus));
afterEach(() => {
  app.remove();
  vi.unstubAllGlobals();
});

/** The next message of a topic. */
function next<Name extends Topic>(topic: Name): Promise<Messages[Name]> {
  return new Promise((resolve) => {
    const subscription = bus.subscribe(topic, (message) => {
      subscription.dispose();
      resolve(message);
    });
  });
}

const sent = (method: string): Record<string, unknown>[] =>
  app.argumentsOf(method).map(([request]) => JSON.parse(request as string));

describe('an app with answers of its own', () => {
  test('a write waits for as long as the operator reads the confirmation of the app', () => {
    vi.useFakeTimers();
    const results = vi.fn();
    startApp().writePointData('P1', 'SP', 5, 'int2', null, null, null, results);
    vi.advanceTimersByTime(600_000);
    expect(results).not.toHaveBeenCalled();
    bus.publish(sent('writePointData')[0]?.completionHandler as 'write.pointData.1', { status: 0 });
    expect(results.mock.calls).toEqual([[{ status: 0 }]]);
    vi.useRealTimers();
  });

  test('a refused value is named to the operator until the next one is entered or accepted', () => {
    const zone = new NotificationZoneViewModel();
    const told = () => zone.notifications().map(({ title }) => title);
    const proxy = startApp();
    const write = (value: number) => {
      proxy.writePointData('P1', 'SP', value, 'real4', 'Set Point', `${value}`, '%');
      const topic = sent('writePointData').at(-1)?.completionHandler as 'write.pointData.1';
      return (status: number) => bus.publish(topic, { status });
    };
    write(120)(ErrorState.RANGE_ERROR);
    expect(told()).toEqual(['Set Point of P1: 120 was not accepted']);
    const [answer, answerNext] = [write(500), write(50)];
    expect(told()).toEqual([]);
    answer(ErrorState.RANGE_ERROR);
    expect(told()).toEqual(['Set Point of P1: 500 was not accepted']);
    answerNext(ErrorState.VALID_STATE);
    expect(told()).toEqual([]);
    const [answerOvertaken, answerSecond, answerFirst] = [write(60), write(130), write(500)];
    answerFirst(ErrorState.RANGE_ERROR);
    answerOvertaken(ErrorState.VALID_STATE);
    answerSecond(ErrorState.RANGE_ERROR);
    expect(told(), 'whatever comes later of values before it').toEqual([
      'Set Point of P1: 500 was not accepted',
    ]);
  });

  test('each write gets its own result, whatever the order of the replies', async () => {
    const proxy = startApp();
    const results = vi.fn();
    const write = (value: unknown, type: string) =>
      proxy.writePointData('P1', 'SP', value, type, 'Set Point', '5', '%', (result) =>
        results(value, result),
      );
    write(Number.NaN, 'real4');
    write(Number.NEGATIVE_INFINITY, 'real4');
    write('Open', 'string');
    proxy.writePointData('P1', 'SP', 0, 'int2');

    const requests = sent('writePointData');
    const topics = requests.map(({ completionHandler }) => completionHandler as 'write.pointData.1');
    const first = Number(topics[0]?.replace('write.pointData.', ''));
    expect(topics).toEqual([0, 1, 2, 3].map((offset) => `write.pointData.${first + offset}`));
    expect(requests.map(({ value }) => value)).toEqual([
      { data: null, isNan: true, isInf: false, isNInf: false },
      { data: null, isNan: false, isInf: false, isNInf: true },
      { data: 'Open', isNan: false, isInf: false, isNInf: false },
      { data: 0, isNan: false, isInf: false, isNInf: false },
    ]);
    expect(requests[2]).toMatchObject({
      point: 'P1',
      param: 'SP',
      valueType: 'string',
      displayName: 'Set Point',
      displayValue: '5',
      displayUnits: '%',
    });

    for (const index of [3, 2, 0, 0, 1]) bus.publish(topics[index] as 'write.pointData.1', { status: index });
    expect(results.mock.calls).toEqual([
      ['Open', { status: 2 }],
      [Number.NaN, { status: 0 }],
      [Number.NEGATIVE_INFINITY, { status: 1 }],
    ]);
    expect(bus.last(topics[1] as 'write.pointData.1')).toBeUndefined();
  });

  test('texts of a parameter wait for the reply with their own relay id', () => {
    const proxy = startApp();
    const completed = vi.fn();
    const points = [{ pointName: 'P1', parameterName: 'MODE' }];
    proxy.getEnumValues(points, completed);
    const [request] = sent('getEnumValues');
    expect(request).toEqual({ relayId: expect.any(Number), pointParams: points });
    const relayId = request?.relayId as number;
    const enums = [{ values: [{ ordinal: 0, text: 'Manual' }] }];
    const reply = (id: unknown) =>
      bus.publish('pointdata.response', { relayId: id as number, response: { enums } });
    reply(relayId + 1);
    reply(String(relayId));
    expect(completed).not.toHaveBeenCalled();
    reply(relayId);
    reply(relayId);
    expect(completed.mock.calls).toEqual([[enums]]);
  });

  test('notifications and events are told apart by topic, and a subscription hears every later page', async () => {
    // The app leaves out what is zero or empty.
    const page = (subscriptionId: string) => ({ subscriptionId, notifCounts: [{ type: 1 }] });
    const { notificationService, eventManagerService } = startApp({
      notifications: { createNotifSubscription: () => [page('1'), page('2')] },
    });
    const heard = vi.fn();
    const filter = { baseFilter: { filter: 'priority > 1' } };
    const alarms = notificationService.createNotifSubscription(['time'], 1, { size: 5 }, undefined, filter);
    const events = eventManagerService.createNotifSubscription(['time'], 7, null, null, null);
    const listening = alarms.subscribe((response) => heard('alarms', response));
    events.subscribe((response) => heard('events', response));
    const [request] = sent('createNotifSubscription');
    expect(request).toEqual({ relayId: 1, fieldNames: ['time'], type: 1, view: { size: 5 }, filter });
    expect(sent('createEventNotifSubscription')).toEqual([
      { relayId: 1, fieldNames: ['time'], type: 7, view: null, sort: null, filter: null },
    ]);
    expect(heard).not.toHaveBeenCalled();
    await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(2), 10_000);

    listening.unsubscribe();
    for (const topic of ['notification.response', 'eventmanager.response'] as const) {
      bus.publish(topic, { relayId: 1, response: page('3') as never });
    }
    const notifCounts = [{ type: 1, totalUnfilteredCount: 0, totalFilteredCount: 0 }];
    expect(heard.mock.calls).toMatchObject([
      ['alarms', { subscriptionId: '1', notifCounts, notifications: [], view: null }],
      ['alarms', { subscriptionId: '2' }],
      ['events', { subscriptionId: '3' }],
    ]);
  });

  test('an alarm list that has been open for a week does not hear the answers to others', () => {
    const { notificationService } = startApp();
    notificationService.createNotifSubscription(['time'], 1, null, null, null).subscribe();
    for (let count = 0; count < 70_000; count++) notificationService.keepAliveNotifSubscription('1');
    const [request] = sent('createNotifSubscription');
    const others = new Set(sent('keepAliveNotifSubscription').map(({ relayId }) => relayId));
    expect(others.size).toBe(65_535);
    expect(others).not.toContain(request?.relayId);
  });

  test('what the app does not serve completes nothing, and its point values stay empty', async () => {
    const proxy = startApp();
    const completed = vi.fn();
    proxy.getViewDefinition({}, {}, completed);
    proxy.setTableLockedState('C1', 1, Constants.TABLE_LOCK_STATE_LOCKED, completed);
    proxy.createNavigationList('C1', 1, 0, 60, completed);
    proxy.updateEquipmentList(null, null, null, [], completed);
    proxy.getAssetModel(completed);
    expect(app.calls).toEqual([]);

    const list = proxy.subscriptionService.createSubscription([], {});
    expect(list.status).toBe(0);
    for (const _subscriber of [1, 2]) list.itemsObservable?.subscribe(completed);
    expect(completed.mock.calls).toEqual([[[]], [[]]]);
  });
});

test('an app in front of the plant serves views, tables, writes, texts and alarms', async () => {
  const proxy = startApp(plantAnswers(connectPage(new Plant())));
  const PUMP = 'pumpwg030sup001';

  app.navigate({ point: PUMP });
  const { viewDef } = await next('viewDefinition');
  expect(viewDef?.viewContext?.pointName).toBe(PUMP);
  const settings = viewDef?.pageParts?.find(({ label }) => label === 'Settings')?.name as string;

  const topic = `data.update.${settings}` as const;
  const update = async () => (await next(topic)) as TableDataUpdateMessage;
  proxy.createTableCursor(settings, null, null, 0, 0);
  const { cursorId, updateData } = await update();
  expect(updateData).toMatchObject({ totalRows: 1, rows: [] });
  proxy.updateTableCursor(settings, null, null, 0, 10);
  expect(app.argumentsOf('updateTableCursor')).toEqual([[settings, '{}', '{}', 0, 10]]);
  expect((await update()).updateData.rows).toHaveLength(1);

  const write = (value: unknown, type: string) =>
    new Promise((resolve) => {
      proxy.writePointData(PUMP, 'SP', value, type, null, null, null, resolve);
    });
  const changed = update();
  expect(await write(62, 'real4')).toMatchObject({ status: ErrorState.VALID_STATE });
  expect(JSON.stringify((await changed).updateData.rows)).toContain('62');
  expect(await write(Number.POSITIVE_INFINITY, 'real4')).toEqual({
    status: ErrorState.DATA_NOT_CONVERTIBLE,
  });
  proxy.destroyCursor(cursorId);

  const texts = await new Promise<unknown>((resolve) => {
    proxy.getEnumValues([{ pointName: PUMP, parameterName: 'MODE' }], resolve);
  });
  expect(JSON.stringify(texts)).toContain('Automatic');

  const { notificationService } = proxy;
  const pages = notificationService.createNotifSubscription(
    ['time'],
    NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS,
    { position: 0, size: 2 },
    null,
    { baseFilter: { filter: '' } },
  );
  const { notifications } = await firstValueFrom(pages);
  expect(notifications).toHaveLength(2);
  const cookies = notifications.map(({ cookie }) => cookie);
  expect(
    await firstValueFrom(
      notificationService.actionNotifications(cookies, NotifActionType.NOTIFACTIONTYPE_ACK),
    ),
  ).toHaveProperty('status');
});
