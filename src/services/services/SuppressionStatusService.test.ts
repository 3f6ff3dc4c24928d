/*
 * Drives the suppression status service against a bus double that records requests and lets the
 * test play the server. The first test follows a subscription from its request to the keep-alive
 * answer that fails it, under fake timers. The second sends a single request and sees its stream
 * complete after one answer.
 */
import { expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import {
  GetSuppressionStatusReply,
  GetSuppressionStatusRequest,
  SuppStsSubscribeReply,
  SuppStsSubscribeRequest,
  SuppStsSubscribeStatus,
} from '#services/wire/generated/SuppressionStatus.js';
import { SuppressionStatusService } from './SuppressionStatusService.ts';

test('follows the status until a keep-alive says that the server has lost the subscription', () => {
  vi.useFakeTimers();
  const bus = new BusDouble();
  const service = new SuppressionStatusService(bus);
  const next = vi.fn();
  const error = vi.fn();
  service.subscribeSuppressionStatusUpdate('{"group":"A"}')?.subscribe({ next, error });
  const subscribe = bus.last('SuppressionStatus::SubscribeSuppressionStatus::SuppStsSubscribeRequest');
  expect(subscribe.read(SuppStsSubscribeRequest).parameters).toBe('{"group":"A"}');
  expect(subscribe.payload.type_url).toBe('type.googleapis.com/kyv.SuppStsSubscribeRequest');
  subscribe.reply(SuppStsSubscribeReply, { requestId: '5', updateSeqNo: 1, success: true });
  // The reply's status never reaches the listener, while the text field that the server left unset
  // arrives with its default.
  expect(next).toHaveBeenCalledWith({ requestId: '5', updateSeqNo: 1, success: true, reply: '' });

  // Ten seconds are enough for a keep-alive to go out. It is then the latest request on the topic,
  // so the next answer goes to it.
  vi.advanceTimersByTime(10_000);
  const status = SuppStsSubscribeStatus.SUPPSTS_SUBSTATUS_FAILED;
  // Success is true while the status is failed: the status alone decides whether the subscription
  // lives.
  bus.last('SuppressionStatus').reply(SuppStsSubscribeReply, { success: true, status });
  expect(error).toHaveBeenCalledOnce();
  service.dispose();
  vi.useRealTimers();
});

test('reads the status of a group once', () => {
  const bus = new BusDouble();
  const service = new SuppressionStatusService(bus);
  const next = vi.fn();
  const complete = vi.fn();
  service.getSuppressionStatus('group', '12', '2024-03-31T01:00:00Z')?.subscribe({ next, complete });
  const request = bus.last('SuppressionStatus::GetSuppressionStatus::GetSuppressionStatusRequest');
  expect(request.read(GetSuppressionStatusRequest)).toEqual({
    selectedGroupUuid: 'group',
    loadedConfigVersion: '12',
    loadedStatusTimestamp: '2024-03-31T01:00:00Z',
  });
  request.reply(GetSuppressionStatusReply, { success: true });
  expect(next).toHaveBeenCalledWith({ success: true, reply: '' });
  expect(complete).toHaveBeenCalledOnce();
  service.dispose();
});
