import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { StationAutomation } from './StationAutomation.ts';

/** What failed the last time: every element of a display may ask, and the log is to hear of it once. */
const failing = new Set<string>();

/**
 * What the operator station answers, or the fallback when it refuses: a failed call must not take anything else with
 * it. The displays get the station's wrappers only here.
 * @param member what is asked for, for the log
 */
export function askStation<Answer, Fallback = undefined>(
  member: string,
  ask: (station: typeof StationAutomation) => Answer,
  fallback?: Fallback,
): Answer | Fallback {
  try {
    const answer = ask(StationAutomation);
    failing.delete(member);
    return answer;
  } catch (error) {
    if (!failing.has(member)) {
      failing.add(member);
      SorvikTsLogger.instance.error('StationServices', `askStation | ${member} failed | ${String(error)}`);
    }
    return fallback as Fallback;
  }
}
