import { expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { AlarmHelpService } from '#services/services/AlarmHelpService.ts';
import { PointHistorySubscriptionService } from '#services/services/PointHistorySubscriptionService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { UnitTimelineService } from '#services/services/UnitTimelineService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';

test('whatever a service keeps alive at the server keeps its time in a hidden page', () => {
  const periods = new Map<number, number>();
  vi.stubGlobal(
    'Worker',
    class {
      postMessage({ id, period }: { id: number; period?: number }) {
        if (period) periods.set(id, period);
        else periods.delete(id);
      }
    },
  );
  const services = [
    AlarmHelpService,
    UnitTimelineService,
    SubscriptionService,
    PointHistorySubscriptionService,
    TableCursorService,
    ViewDefinitionService,
  ].map((Service) => new Service(new BusDouble()));
  expect([...periods.values()]).toEqual([5000, 10_000, 20_000, 30_000, 240_000, 240_000]);
  for (const service of services) service.dispose();
  expect([...periods]).toEqual([]);
  vi.unstubAllGlobals();
});
