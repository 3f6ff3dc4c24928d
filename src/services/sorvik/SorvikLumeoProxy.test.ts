import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import {
  SubscribeActivityDataReply,
  SubscribeActivityDataRequest,
} from '#services/wire/generated/ActivityManagerInterface.js';
import {
  AlarmTrackerUpdate,
  CreateAlarmTrackerIndexResponse,
} from '#services/wire/generated/AlarmTracker.js';
import { DsaPasswordReply, DsaPasswordRequest } from '#services/wire/generated/DsaAdvancedSecurity.js';
import { SorvikCorvaneServicesActivityCreationAndData } from './SorvikCorvaneServicesActivityCreationAndData.ts';
import { SorvikCorvaneServicesAlarmTracker } from './SorvikCorvaneServicesAlarmTracker.ts';
import SorvikCorvaneServicesDsaAdvSec from './SorvikCorvaneServicesDsaAdvSec.ts';

let station: StationDouble;
const log = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), exception: vi.fn() };

beforeEach(() => {
  vi.clearAllMocks();
  station = new StationDouble().install();
});

afterEach(() => station.remove());

test('a request leaves with its subscription and ends with its reply; the password stays out of the log', () => {
  const library = new SorvikCorvaneServicesDsaAdvSec();
  expect(library.isReady).toBe(true);
  expect(library.dsaAdvancedSecurityService).toBeNull();
  library.register(log);
  const seen: unknown[] = [];
  const stream = library.dsaAdvancedSecurityService?.setConnectionPassword('SERVERB', 'secret');
  expect(station.relay.requests).toEqual([]);
  stream?.subscribe({ next: (reply) => seen.push(reply), complete: () => seen.push('complete') });

  const [request] = station.relay.requests;
  expect(request?.topic).toBe('DsaAdvancedSecurity::SetConnectionPassword::DsaPasswordRequest');
  expect(request?.payload?.type_url).toBe('type.googleapis.com/kyv.DsaPasswordRequest');
  expect(DsaPasswordRequest.decode(request?.payload?.value as Uint8Array)).toEqual({
    dsaconn: 'SERVERB',
    password: 'secret',
  });
  station.relay.lowestIndex = 1;
  station.relay.reply(AnyUtils.packAny('kyv.DsaPasswordReply', DsaPasswordReply.encode({ succeeded: true })));
  expect(seen).toEqual([{ succeeded: true, message: '' }, 'complete']);
  expect(JSON.stringify(Object.values(log).map((level) => level.mock.calls))).not.toContain('secret');
  library.dispose();
  expect(library.dsaAdvancedSecurityService).toBeNull();
});

test('many replies reach their stream past one that cannot be decoded, until disposal', () => {
  const library = new SorvikCorvaneServicesAlarmTracker();
  library.register(log);
  const seen: unknown[] = [];
  library.alarmTrackerService?.createAlarmTrackerIndexWithConfig('shift', 3600).subscribe({
    next: (reply) => seen.push(reply),
    complete: () => seen.push('complete'),
  });
  const reply = (name: string, value: Uint8Array) => station.relay.reply(AnyUtils.packAny(name, value));
  reply('kyv.CreateAlarmTrackerIndexResponse', CreateAlarmTrackerIndexResponse.encode({ indexId: '9' }));
  station.relay.deliver(new Uint8Array([0xff]));
  expect(log.error).toHaveBeenCalledWith(expect.stringContaining('Unable to decode capsule'));
  reply('kyv.AlarmTrackerUpdate', AlarmTrackerUpdate.encode({ indexId: '9', assets: [{ name: 'Boiler' }] }));
  reply('kyv.Other', new Uint8Array());
  library.dispose();
  reply('kyv.AlarmTrackerUpdate', new Uint8Array());
  expect(seen).toEqual([
    { indexId: '9' },
    { indexId: '9', assets: [{ name: 'Boiler', alarms: [] }] },
    null,
    'complete',
  ]);
});

test('the cancel requests of a disposed library still reach the station', () => {
  const library = new SorvikCorvaneServicesActivityCreationAndData();
  library.register(log);
  library.activityCreationAndDataService?.subscribeGeneralActivityInformation('{}')?.subscribe();
  station.relay.reply(
    AnyUtils.packAny('kyv.SubscribeActivityDataReply', SubscribeActivityDataReply.encode({ requestId: '3' })),
  );
  library.dispose();
  const cancel = station.relay.requests.at(-1)?.payload?.value as Uint8Array;
  expect(SubscribeActivityDataRequest.decode(cancel)).toEqual({ function: 1, request: '', requestId: '3' });
  expect(library.pointDataService).toBeNull();
});

test('outside the station every request fails, and a browser’s own host object is no fault', () => {
  station.remove();
  vi.stubGlobal('external', {});
  const library = new SorvikCorvaneServicesAlarmTracker();
  library.register(log);
  const error = vi.fn();
  library.alarmTrackerService?.deleteAlarmTrackerIndex('9').subscribe({ error });
  expect(error).toHaveBeenCalledWith(expect.stringContaining('Did not receive a valid request number'));
  expect(log.error).not.toHaveBeenCalledWith(expect.stringContaining('SilverlightServices'));
  vi.unstubAllGlobals();
  library.dispose();
});
