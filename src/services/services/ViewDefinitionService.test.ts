/*
 * Follows views through the view definition service, from their arrival to their destruction, with
 * a bus double as the server and fake timers for the 240 s period.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { ViewDefinition, ViewDefOptions, ViewId } from '#services/wire/generated/EquipmentServices.js';
import { ViewDefinitionService } from './ViewDefinitionService.ts';

let bus: BusDouble;
let service: ViewDefinitionService;
beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new ViewDefinitionService(bus);
});
afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

/**
 * Reads every payload as a ViewId, which means something only for keep-alive and destroy requests,
 * so the test looks at those entries alone.
 */
const sent = () =>
  bus.requests.map(({ topic, payload }) => [topic.split('::')[1], ViewId.decode(payload.value).id]);

test('a view is kept alive from its arrival until it is destroyed', () => {
  const views = vi.fn();
  // One stream is subscribed three times and sends a request each time. The server gives v1 twice,
  // which leaves v1, v1 and v2 in the list.
  const request = service.getViewDefinition('{"point":"$OIL"}', '{}');
  for (const id of ['v1', 'v1', 'v2']) {
    request.subscribe(views);
    const sentRequest = bus.last('EquipmentManager::GetViewDefinition::ViewDefOptions');
    expect(sentRequest.read(ViewDefOptions)).toEqual({ context: '{"point":"$OIL"}', options: '{}' });
    sentRequest.reply(ViewDefinition, { id });
    expect(sent().at(-1)).toEqual(['KeepPageViewAlive', id]);
  }
  expect(views).toHaveBeenLastCalledWith({ id: 'v2', def: '' });
  // A failed keep-alive doesn't remove the view: v2 is still in the next round.
  bus.last('EquipmentManager::KeepPageViewAlive').fail();

  bus.requests.length = 0;
  // The call takes one v1 off the list but sends nothing yet. The round below therefore holds the
  // other v1 and v2, and no destroy request.
  const destroy = service.destroyView('v1');
  vi.advanceTimersByTime(240_000);
  expect(sent()).toEqual([
    ['KeepPageViewAlive', 'v1'],
    ['KeepPageViewAlive', 'v2'],
  ]);
  destroy.subscribe();
  service.dispose();
  vi.advanceTimersByTime(240_000);
  // The first v1 comes from the subscribed destruction, the other v1 and v2 from disposal. No
  // keep-alive follows, as the timer has stopped.
  expect(sent().slice(2)).toEqual(['v1', 'v1', 'v2'].map((id) => ['DestroyView', id]));
});
