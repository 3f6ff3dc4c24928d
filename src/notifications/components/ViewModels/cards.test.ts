import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import type { PointParamValue } from '#notifications/interfaces/PointParamValue.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { Notif, NotifActionType } from '#services/wire/generated/Notification.js';
import { AppAlarmEventViewModel } from './AppAlarmEventViewModel.ts';
import { AppAlarmViewModel } from './AppAlarmViewModel.ts';
import { RecommendationViewModel } from './RecommendationViewModel.ts';
import { SystemAlarmViewModel } from './SystemAlarmViewModel.ts';

beforeAll(() => void vi.stubGlobal('navigator', { language: 'en-US' }));
afterAll(() => void vi.unstubAllGlobals());

type PointValues = Record<string, [value: PointParamValue['value'], units?: string]>;

/** A notification as the server describes it, with the live values that belong to it. */
function notify(fields: Record<string, string | number | undefined>, state = 0, points: PointValues = {}) {
  const service = new SubscriptionService(new BusDouble());
  const model = new NotificationDataModel(
    service,
    [],
    '7',
    () => {},
    () => {},
  );
  const values = Object.values(fields).map((value) =>
    typeof value === 'number'
      ? { valueType: 4, value: { dbl: value } }
      : { valueType: 1, value: { text: value } },
  );
  const notification = Notif.decode(Notif.encode({ cookie: '7', state, fields: values }));
  model.initialise(new Map([['alarmlimit', 'Limit']]), notification, Object.keys(fields), 0);
  vi.spyOn(model, 'getPointParameterValue').mockImplementation((name) => {
    const [value = null, units = null] = points[name] ?? [];
    return name in points ? { pointName: 'P', paramName: name, value, units } : null;
  });
  return model;
}

test.each([
  {
    fields: {
      source: 'TIC-101',
      conditionname: 'PVHI',
      action: '',
      value: 85.5,
      units: ' degC ',
      alarmlimit: 80,
    },
    text: 'TIC-101 PVHI 85.50 degC (Limit: 80.00 degC)',
  },
  { fields: { source: '', conditionname: '', value: 0, units: '  ', alarmlimit: '' }, text: '0.00' },
  { fields: { source: 'P1', action: 'ACK', value: '', alarmlimit: 'high' }, text: 'P1 ACK (Limit: high)' },
  { fields: {}, text: '' },
])('an alarm says "$text"', ({ fields, text }) => {
  expect(new AppAlarmViewModel(vi.fn(), notify(fields)).detail()).toBe(text);
});

test.each([
  { gdaconnectionname: 'GDA', primaryequipment: 'PUMP1', points: ['GDA:PUMP1'] },
  { gdaconnectionname: '', primaryequipment: 'PUMP1', points: ['PUMP1'] },
  { gdaconnectionname: 'GDA', primaryequipment: '', points: [] },
])('an alarm leads to $points', ({ points, ...fields }) => {
  const signalEvent = vi.fn();
  new AppAlarmViewModel(signalEvent, notify(fields)).navigateToEquipmentDetail();
  expect(signalEvent.mock.calls.map(([event]) => event.details.point)).toEqual(points);
});

test.each([
  { fields: { priority: 0x40, action: 'ACK' }, state: 0x640 },
  { fields: { priority: 0x20, action: 'ack' }, state: 0x420 },
  { fields: { action: 'OK' }, state: 0 },
  { fields: { priority: 'high' }, state: 0x400 },
])('an event of $fields has the alarm word $state', ({ fields, state }) => {
  expect(new AppAlarmEventViewModel(vi.fn(), notify(fields)).state()).toBe(state);
});

test.each<{ points: PointValues; texts: { advice: string; counts: string; url: string } }>([
  {
    points: {
      advicestext: ['Reduce feed'],
      advicesrank: [87.25, '%'],
      alarmcount: [2, 'Alarms'],
      warningcount: [1, 'Warnings'],
      advicesurl: ['https://advice/7'],
    },
    texts: { advice: 'Reduce feed - 87.3%', counts: '2 Alarms | 1 Warning', url: 'https://advice/7' },
  },
  {
    points: {
      advicestext: ['Check'],
      advicesrank: [0, '%'],
      alarmcount: [3],
      warningcount: [1, 'Events'],
      advicesurl: [' java\nscript:alert(1)'],
    },
    texts: { advice: 'Check', counts: '1 Events', url: '#' },
  },
  { points: { advicesrank: [5] }, texts: { advice: '', counts: '', url: '#' } },
])('a recommendation says $texts', ({ points, texts }) => {
  const card = new RecommendationViewModel(vi.fn(), vi.fn(), notify({}, 0, points));
  const { recommendationText, almMsgCount, advicesUrl } = card;
  expect({ advice: recommendationText(), counts: almMsgCount(), url: advicesUrl() }).toEqual(texts);
});

const { NOTIFACTIONTYPE_ACK: ACK, NOTIFACTIONTYPE_UNSHELVE: UNSHELVE } = NotifActionType;

test.each([
  { name: 'new', state: 0x540, buttons: ['Acknowledge', 'Shelve'], action: ACK },
  { name: 'acknowledged', state: 0x740, buttons: ['Shelve'], action: ACK },
  { name: 'shelved', state: 0x1740, buttons: ['Unshelve'], action: UNSHELVE },
])('the buttons of an alarm that is $name', ({ state, buttons, action }) => {
  const act = vi.fn();
  const card = new SystemAlarmViewModel(act, notify({}));
  const shown = () => [
    ...(card.acknowledgeButtonVis() ? [card.acknowledgeButtonText()] : []),
    ...(card.shelveButtonVis() ? ['Shelve'] : []),
  ];
  const busy = () => ({ isProgressing: card.isProgressing(), isShelving: card.isShelving() });
  card.enableHover();
  card.update(notify({}, state));
  expect(shown()).toEqual(buttons);
  card.progressNotification();
  card.shelveNotification();
  card.progressNotification();
  expect(busy()).toEqual({ isProgressing: true, isShelving: true });
  expect(act.mock.calls.map(([cookies, sent]) => [cookies, sent])).toEqual([
    [['7'], action],
    [['7'], NotifActionType.NOTIFACTIONTYPE_SHELVE],
  ]);
  act.mock.lastCall?.[2]();
  expect(busy()).toEqual({ isProgressing: true, isShelving: false });
  card.disableHover();
  card.update(notify({}, state));
  expect(shown()).toEqual([]);
});
