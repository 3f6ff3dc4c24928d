import { filter, firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Alarm, AlarmUtils } from '#core/utils/AlarmUtils.ts';
import { StationServer } from '#hosts/server/StationServer.ts';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import { NotifActionType } from '#services/wire/generated/Notification.js';
import { DataModels } from './components/DataModels/DataModels.ts';
import { NotificationsDataAccessor } from './components/NotificationsDataAccessor.ts';
import type { NotificationListEvent } from './interfaces/NotificationListEvent.ts';

const sessionInfo = { dataSessionId: '00010203-0405-0607-0809-0a0b0c0d0e0f', accessToken: '', idToken: '' };

let server: StationServer;
let library: GRPCWebCorvaneServicesPelori;
beforeEach(async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  server = await StationServer.start({ port: 0 });
  library = new GRPCWebCorvaneServicesPelori();
  const log = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), exception: vi.fn() };
  library.register(log, { url: `${server.url}/station/data`, sessionInfo });
  await firstValueFrom(library.events.pipe(filter(({ message }) => message === 'Ready')));
});
afterEach(async () => {
  library.dispose();
  library.viewDefinitionService?.dispose();
  await server.stop();
  vi.useRealTimers();
});

test('an operator works through the alarms until the connection is lost', async () => {
  const { notificationService, eventManagerService, subscriptionService } = library;
  if (!notificationService || !eventManagerService || !subscriptionService) throw new Error('Not registered');
  const models = new DataModels(subscriptionService);
  const accessor = new NotificationsDataAccessor(models, notificationService, eventManagerService);
  models.initialise(accessor);
  const list = models.notificationsDataModelCollection;
  const events: NotificationListEvent['details'][] = [];
  models.eventSubscriber.add(({ details }) => events.push(details));
  const shown = (field: string) => list.getNotifications().map((alarm) => alarm.getFieldValue(field));
  const newest = () => list.getNotifications().at(-1);

  accessor.notificationType = 'alarms';
  list.viewSize = 10;
  accessor.sort = 'time';
  accessor.sortDirection = 'descending';
  accessor.columns = ['Time', 'Source', 'Priority'].map((name) => ({ name, label: name }));
  list.pointData = [{ name: 'Flow', path: '{source}.PV' }];
  const critical = {
    name: 'Critical',
    label: 'Critical',
    filterDef: `priority = ${Alarm.critical}`,
    color: '',
  };
  list.filters = [{ ...critical, default: '' }];
  accessor.listItemTemplate = 'app-alarm-item-card';
  accessor.filterScope = 'system';
  await vi.waitFor(() => expect(list.getNotifications()).toHaveLength(10), 10_000);
  expect(events).toContainEqual({ itemOffset: 0, pageSize: 10, totalItems: 40 });
  await vi.waitFor(() => expect(list.getFilterCounts()).toEqual([10]), 10_000);
  await vi.waitFor(
    () => expect(newest()?.getPointParameterValue('flow')?.value).toBeTypeOf('number'),
    10_000,
  );

  list.currentFilterVal = 'Critical';
  await vi.waitFor(() => expect(shown('priority')).toEqual(Array(10).fill(Alarm.critical)), 10_000);

  server.plant.notifications.raise('PUMP1', Alarm.critical);
  await vi.waitFor(() => expect(newest()?.getFieldValue('source')).toBe('PUMP1'), 10_000);
  expect(list.getFilterCounts()).toEqual([11]);

  const alarm = newest();
  list.actionNotifications([alarm?.cookie ?? ''], NotifActionType.NOTIFACTIONTYPE_ACK);
  await vi.waitFor(() => expect(AlarmUtils.createAlarm(alarm?.state ?? 0).acknowledged).toBe(true), 10_000);

  events.length = 0;
  await server.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(events).toContainEqual({ errorType: 'disconnect', lastAnswerTime: expect.any(Number) });
  expect(newest()).toBe(alarm);
  models.disconnect();
  accessor.disconnect();
  accessor.dispose();
  models.dispose();
});
