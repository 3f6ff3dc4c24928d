import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GRPCWebCorvaneServicesWendrel } from './GRPCWebCorvaneServicesWendrel.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('the services work on the simulated plant, from registration to disposal', async () => {
  const logger = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), exception: vi.fn() };
  const library = new GRPCWebCorvaneServicesWendrel();
  expect(library.isReady).toBe(true);
  expect(library.getRequirements()).toEqual([]);
  const events = { next: vi.fn(), complete: vi.fn() };
  library.events.subscribe(events);
  library.register(logger, { url: '', sessionInfo: null });

  const { viewDefinitionService, tableCursorService, pointDataService } = library;
  if (!viewDefinitionService || !tableCursorService || !pointDataService) throw new Error('No services');
  const { assets } = await firstValueFrom(pointDataService.getAssetModel());
  expect(assets?.description).toBe('Assets');
  const view = await firstValueFrom(viewDefinitionService.getViewDefinition('{"point":"$OIL"}', '{}'));
  const wells = JSON.parse(view.def).pageParts[0].name;

  const updates: { cursorId: string; updateInfo: string }[] = [];
  tableCursorService
    .createTableCursor(wells, '{}', '{"assets":["$LIST01"]}', 0, 20)
    .subscribe((update) => updates.push(update));
  vi.advanceTimersByTime(5000);
  expect(updates.map(({ cursorId }) => cursorId)).toEqual([wells, wells]);
  expect(JSON.parse(updates[0]?.updateInfo ?? '').totalRows).toBe(4);

  const list = await firstValueFrom(tableCursorService.createNavigationList(wells, 0, 0, 60));
  expect(JSON.parse(list.updateInfo).entries[1].content.label).toBe('Well 20');

  library.dispose();
  expect(logger.info).toHaveBeenLastCalledWith(expect.stringContaining(wells));
  vi.advanceTimersByTime(60_000);
  expect(updates).toHaveLength(2);
  expect(events.next).not.toHaveBeenCalled();
  expect(events.complete).toHaveBeenCalledOnce();
  expect(logger.error).not.toHaveBeenCalled();
});
