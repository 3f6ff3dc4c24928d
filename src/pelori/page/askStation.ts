import { log } from './log.ts';

/**
 * What the operator station answers, or the default when its call fails: one failure must not take the display with it.
 * @param member what is asked for, for the log
 */
export function askStation<Answer>(member: string, ask: () => Answer, fallback: Answer): Answer {
  try {
    return ask();
  } catch (error) {
    log.error`askStation | ${member} failed | ${String(error)}`;
    return fallback;
  }
}
