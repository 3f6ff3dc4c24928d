import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import {
  ActMngrSubscribeStatus,
  CreateActivityReply,
  CreateActivityRequest,
  PointValueType,
  RunEsigOperationRequest,
  SubscribeActivityDataReply,
  WriteParametersRequest,
} from '#services/wire/generated/ActivityManagerInterface.js';
import { ActivityCreationAndDataService } from './ActivityCreationAndDataService.ts';

let bus: BusDouble;
let service: ActivityCreationAndDataService;

beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new ActivityCreationAndDataService(bus);
});

afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

test('an activity that needs a signature is created without confirmation, then signed', () => {
  const replies: CreateActivityReply[] = [];
  service.createActivity('{"recipe":"A"}')?.subscribe((reply) => replies.push(reply));
  const create = bus.last('ActivityManagerInterface::CreateActivity::CreateActivityRequest');
  expect(create.read(CreateActivityRequest)).toEqual({
    createActivityInfo: '{"recipe":"A"}',
    controlConfirm: false,
  });
  create.reply(CreateActivityReply, { eSig: [1, 2, 255] });
  const eSig = replies[0]?.eSig;
  expect(eSig).toBe('AQL/');

  service.runEsigOperation(eSig)?.subscribe();
  const sign = bus.last('ActivityManagerInterface::RunEsigOperation::RunEsigOperationRequest');
  expect([...sign.read(RunEsigOperationRequest).eSig]).toEqual([1, 2, 255]);
});

test('a parameter is written with its value, zero included', () => {
  const zero = { parameterName: 'SP', value: { dble: 0 }, type: PointValueType.DT_DBLE };
  service.writeParameters('UNIT1', [zero], true)?.subscribe();
  const request = bus.last('ActivityManagerInterface::WriteParameters::WriteParametersRequest');
  expect(request.read(WriteParametersRequest)).toEqual({
    pointName: 'UNIT1',
    parameterValues: [zero],
    controlConfirm: true,
  });
});

test('activity updates end with an error once the server has lost the subscription', () => {
  const next = vi.fn();
  const error = vi.fn();
  service.subscribeGeneralActivityInformation('{}')?.subscribe({ next, error });
  bus
    .last('ActivityManagerInterface')
    .reply(SubscribeActivityDataReply, { requestId: '3', reply: 'running' });
  expect(next).toHaveBeenCalledWith({
    requestId: '3',
    updateSeqNo: 0,
    reply: 'running',
    succeeded: false,
    errorInfo: null,
  });

  vi.advanceTimersByTime(10_000);
  const status = ActMngrSubscribeStatus.ACTMNGR_SUBSTATUS_FAILED;
  bus.last('ActivityManagerInterface').reply(SubscribeActivityDataReply, { succeeded: true, status });
  expect(error).toHaveBeenCalledWith('keepalive failed');
});
