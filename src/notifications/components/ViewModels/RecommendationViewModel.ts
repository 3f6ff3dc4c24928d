/*
 * Shows an advice with its rank, its link and the counts of alarms and warnings. The advice, link
 * and counts come from live point values, the equipment from a field of the notification, and each
 * update rebuilds them together. Live values may be missing, so the helpers turn absent ones into
 * empty text. The buttons and their busy state come from the base class.
 */
import ko from 'knockout';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import {
  Events,
  FieldName,
  PointDataName,
  RecommendationCountType,
} from '#notifications/interfaces/IConstants.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import type { PointParamValue } from '#notifications/interfaces/PointParamValue.ts';
import { ActionCardViewModel, type ActionNotifications } from './ActionCardViewModel.ts';
import { readable, textOf } from './CardViewModel.ts';

const NO_LINK = '#';

/** An advice for an equipment, with live values of how urgent it is. */
export class RecommendationViewModel extends ActionCardViewModel {
  readonly type = 'recommendation';
  readonly recommendationText = ko.observable('');
  readonly almMsgCount = ko.observable('');
  readonly advicesUrl = ko.observable(NO_LINK);
  private readonly primaryEquipment = ko.observable('');

  constructor(
    actionNotifications: ActionNotifications,
    private readonly signalEvent: (event: NotificationListEvent) => void,
    notification: NotificationDataModel,
  ) {
    super(actionNotifications, notification);
    // Runs after super, since update writes to observables that this class creates only then.
    this.update(notification);
  }

  override update(notification: NotificationDataModel): void {
    super.update(notification);
    const live = (name: string) => notification.getPointParameterValue(name);
    const advice = this.getRecommendationString(
      live(PointDataName.AdvicesText),
      live(PointDataName.AdvicesRank),
    );
    this.recommendationText(readable(advice));
    this.almMsgCount(
      this.getAlmMsgCountString(live(PointDataName.AlarmCount), live(PointDataName.WarningCount)),
    );
    this.primaryEquipment(textOf(notification.getFieldValue(FieldName.PrimaryEquipment)));
    // There are three cases: no entry resets the link, a string replaces it, and an entry whose
    // value isn't a string, such as null, keeps the link shown last.
    const url = live(PointDataName.AdvicesUrl);
    // Another point may stand behind the notification now, and its link isn't known yet.
    if (!url) this.advicesUrl(NO_LINK);
    else if (typeof url.value === 'string') this.advicesUrl(isScript(url.value) ? NO_LINK : url.value);
  }

  hasPrimaryEquipment(): boolean {
    return this.primaryEquipment() !== '';
  }

  navigateToEquipment(): void {
    this.signalEvent({
      name: Events.EquipmentNavigationEvent,
      details: { point: this.primaryEquipment.peek() },
    });
  }

  /** Lets the browser follow the link. */
  disablePropagation(): boolean {
    // Knockout cancels the default action of an event unless its handler returns true.
    return true;
  }

  getRecommendationString(adviceText: PointParamValue | null, adviceRank: PointParamValue | null): string {
    // A rank is not shown without its advice.
    if (!adviceText?.value) return '';
    // A missing rank becomes NaN, which is left out just like 0. The text "Clean filter" with rank
    // 7.5 and units "%" gives "Clean filter - 7.5%".
    const rank = Number(adviceRank?.value);
    return adviceText.value + (rank ? ` - ${rank.toFixed(1)}${adviceRank?.units ?? ''}` : '');
  }

  getAlmMsgCountString(alarmCount: PointParamValue | null, warningCount: PointParamValue | null): string {
    const counts = [
      countText(alarmCount, RecommendationCountType.Alarms),
      countText(warningCount, RecommendationCountType.Warnings),
    ];
    // Empty counts drop out first, so the bar appears only between two texts.
    return counts.filter(Boolean).join(' | ');
  }
}

function countText(count: PointParamValue | null, plural: string): string {
  // A count of 0 still shows; only a value that isn't a number, or missing units, gives nothing.
  if (typeof count?.value !== 'number' || !count.units) return '';
  // The last letter is cut only from the known plural: 1 with units "Alarms" gives "1 Alarm" if
  // the plural is "alarms", while other units stay as they came.
  const isSingular = count.value === 1 && count.units.toLowerCase() === plural;
  return `${count.value} ${isSingular ? count.units.slice(0, -1) : count.units}`;
}

/** The address comes from a point's value. */
function isScript(url: string): boolean {
  // Parsing lowers the case of the scheme and trims leading spaces, so " JavaScript:" matches too.
  // A relative path doesn't parse and counts as no script.
  return URL.canParse(url) && new URL(url).protocol === 'javascript:';
}
