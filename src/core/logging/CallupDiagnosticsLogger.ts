import { StationServices } from '#core/interop/StationServices.ts';
import { Singleton } from '#core/utils/Singleton.ts';
import { CallupDiagnosticsLogLevel } from './CallupDiagnosticsLogLevel.ts';
import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import { SorvikFunctionalLogger } from './SorvikFunctionalLogger.ts';

/**
 * Tells the station's log how long the phases of a display's call-up took. Only for pages inside the station.
 * No page of this repository uses it.
 */
export class CallupDiagnosticsLogger extends Singleton {
  /** The station's transaction at the first use, as eight hexadecimal digits. */
  readonly transactionID = (StationServices.getTransactionID() >>> 0).toString(16).padStart(8, '0');
  readonly logger = new SorvikFunctionalLogger();

  logCallupDiagnosticsMessage(level: number, message: string): void {
    this.write(level, `: ${message}`);
  }

  logCallupDiagnosticsPhase(message: string, duration: number): void {
    this.write(CallupDiagnosticsLogLevel.hi, `: L1: ${message}: ${duration}ms`);
  }

  /** The station has one timer, so phases are timed one after another. */
  startTimer(): void {
    StationServices.startLogTimer();
  }

  stopTimerAndLog(message: string): void {
    this.logCallupDiagnosticsPhase(message, StationServices.stopLogTimer());
  }

  private write(level: number, text: string): void {
    this.logger.logMessageFunctional(
      level,
      FunctionalLogGroup.LG_CALL_UP_DIAGNOSTICS,
      'CallupDiagnosticsLogger',
      `Call Up Diagnostics T${this.transactionID}${text}`,
    );
  }
}
