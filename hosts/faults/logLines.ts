import { vi } from 'vitest';
import { messageText } from '#core/logging/LogMessage.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';

/** The lines of a level that the page logs from now on; they go no further. */
export function logLines(level: 'error' | 'warn'): string[] {
  const lines: string[] = [];
  vi.spyOn(PeloriFunctionalLogger, level).mockImplementation((line) => void lines.push(messageText(line)));
  return lines;
}
