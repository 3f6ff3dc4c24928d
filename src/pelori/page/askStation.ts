import { log } from './log.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

/** What failed the last time: every element of a display may ask, and the log is to hear of it once. */
const failing = new Set<string>();

/**
 * What the operator station answers, or the default when its call fails: one failure must not take the display with it.
 * @param member what is asked for, for the log
 */
export function askStation<Answer>(member: string, ask: () => Answer, fallback: Answer): Answer {
  try {
    const answer = ask();
    failing.delete(member);
    return answer;
  } catch (error) {
    if (!failing.has(member)) log.error`askStation | ${member} failed | ${String(error)}`;
    // The first questions come before the page has a log.
    if (PeloriFunctionalLogger.logger) failing.add(member);
    return fallback;
  }
}
