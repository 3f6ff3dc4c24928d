// biome-ignore lint/style/noRestrictedImports: every call here tells the trend's own log why it failed
import { StationServices } from '#core/interop/StationServices.ts';
import { ColorUtils } from '#core/utils/ColorUtils.ts';
import { Signal } from '#core/utils/Signal.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import * as LimitsTrendConstants from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';

const { PriorityEnum } = LimitsTrendConstants;

/** The station's colours of values in alarm or outside their target range, read once. */
export class LimitsTrendAlarmData {
  /** Tells the phase of the station's alarm blinking, true while blinking items show. */
  readonly blinkSignal = new Signal<[visible: boolean]>();

  private readonly exceedanceColor: string;
  private readonly alarmColors: ReadonlyMap<number, string>;
  private readonly log = trendLog(this._logger);

  constructor(private readonly _logger: TrendLogger) {
    const names = LimitsTrendConstants;
    this.exceedanceColor = this.getColor(names.exceedanceColourTxt, names.defaultExceedanceColour);
    this.alarmColors = new Map([
      [PriorityEnum.Low, this.getColor(names.lowAlarmColourTxt, names.defaultLowAlarmColour)],
      [PriorityEnum.High, this.getColor(names.highAlarmColourTxt, names.defaultHighAlarmColour)],
      [PriorityEnum.Urgent, this.getColor(names.urgentAlarmColourTxt, names.defaultUrgentAlarmColour)],
      [PriorityEnum.Critical, this.getColor(names.criticalAlarmColourTxt, names.defaultCriticalAlarmColour)],
    ]);
  }

  initialize(_dataModel: LimitsTrendContext): void {}

  /** The station writes a colour that isn't set as 0. */
  getColor(settingName: string, defaultColor: string): string {
    try {
      const color = StationServices.getFrameworkSetting(settingName);
      return color ? ColorUtils.bgrNumToRgbString(color) : defaultColor;
    } catch (error) {
      this.log
        .warn`LimitsTrendAlarmData::getColor .. could not get ${settingName} color from framework settings. Error: ${error}`;
      return defaultColor;
    }
  }

  getExceedanceColor(): string {
    return this.exceedanceColor;
  }

  /** The colour of a `PriorityEnum`; journalled events have none. */
  getAlarmColor(priority: number | null): string | null {
    return this.alarmColors.get(priority ?? PriorityEnum.Journal) ?? null;
  }
}
