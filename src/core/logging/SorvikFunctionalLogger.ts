import { StationServices } from '#core/interop/StationServices.ts';
import { splitText } from '#core/utils/splitText.ts';
import { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { type LogArguments, messageText, readLogArguments } from './LogMessage.ts';

export const DEFAULT_LOGGING_APP_GUID = '{70ea8c7e-f659-11d4-A90B-00C04F60246B}';

/** Longest text, in UTF-16 units, that the station's log service takes in one entry. */
const MAX_ENTRY_LENGTH = 800;

/** Writes to the operator station's log service, whose own configuration filters every message. */
export class SorvikFunctionalLogger extends FunctionalLoggerBase {
  readonly logger;
  readonly splitString = splitText;

  constructor(
    readonly appGuid = DEFAULT_LOGGING_APP_GUID,
    readonly paranoidGroup = 1,
  ) {
    super();
    this.logger = StationServices.getLogger(appGuid);
    this.logMessageFunctional = this.logMessageFunctional.bind(this);
  }

  override passesFilter(level: number, group: number): boolean {
    return this.logger.MessagePassesFilter2(this.paranoidGroup, group, level);
  }

  override logMessageFunctional(level: number, group: number, ...args: LogArguments): void {
    if (!this.passesFilter(level, group)) return;
    const { source, message } = readLogArguments(args);
    for (const piece of this.splitString(messageText(message), MAX_ENTRY_LENGTH)) {
      this.logger.LogMessageFunctional(this.paranoidGroup, group, level, source, piece);
    }
  }
}
