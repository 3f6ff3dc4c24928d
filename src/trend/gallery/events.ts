import type { TrendEvent, TrendEventSource } from '#trend/models/TrendEventSource.ts';

const MINUTE = 60_000;
const DESCRIPTIONS = ['P-12 tripped', 'FI-330 below limit', 'TI-101 above limit', 'Operator note'];

/** Events of a plant that runs, the same for the same time; the less important, the more of them. */
export const eventSource: TrendEventSource = {
  hasEventSources: Promise.resolve(true),
  async getEventList(start, end) {
    const events: TrendEvent[] = [];
    for (let minute = Math.ceil(start / MINUTE); minute * MINUTE <= end; minute++) {
      const priority = [211, 97, 53, 17].findIndex((every) => minute % every === 0) + 1;
      if (priority === 0) continue;
      const description = DESCRIPTIONS[priority - 1] as string;
      events.push({ id: minute, timestamp: minute * MINUTE, priority, description });
    }
    return events;
  },
};
