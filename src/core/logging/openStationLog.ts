import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import type { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { LogLevel } from './LogLevel.ts';
import { SorvikFunctionalLogger } from './SorvikFunctionalLogger.ts';

/** The station's log service; where the station fails to give one, the other logger gets everything, this first. */
export function openStationLog(
  other: FunctionalLoggerBase,
  ...options: ConstructorParameters<typeof SorvikFunctionalLogger>
): FunctionalLoggerBase {
  try {
    return new SorvikFunctionalLogger(...options);
  } catch (error) {
    const text = `openStationLog | The station has no log service | ${error}`;
    other.logMessageFunctional(LogLevel.error, FunctionalLogGroup.LG_STATION_SERVICES, text);
    return other;
  }
}
