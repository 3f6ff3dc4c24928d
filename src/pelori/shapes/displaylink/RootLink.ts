import ko from 'knockout';
import type { DirectDataSubscription } from '#pelori/data/GenericDataProvider.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { TemplateViewModelBase } from '#pelori/elements/TemplateViewModelBase.ts';
import {
  clearAlarmIcon,
  createAlarmIcon,
  createAlarmSubscription,
  subscribeToAlarms,
  unsubscribeFromAlarms,
} from './alarmGroups.ts';
import type { DisplayLinkViewModel } from './DisplayLinkViewModel.ts';

export interface RootLinkConfig {
  title?: string | null;
  /** The point that stands for the group. */
  alarmGroup?: string | null;
}

/** A row of the touch panel's display links: a title and the state of an alarm group. */
export abstract class RootLink extends TemplateViewModelBase {
  readonly title = ko.observable('');
  /** What a group holds; a link has none. */
  readonly links = ko.observableArray<DisplayLinkViewModel>();
  readonly pointParameterViewModel = ko.observable<CellViewModel>();
  readonly showLink = ko.observable(true);
  /** The point whose alarm the row shows; empty for none. */
  alarmGroup = '';
  /** Whoever shows the row subscribes it, and ends that before the next update. */
  subscription: DirectDataSubscription | null = null;

  override initialise({ title, alarmGroup }: RootLinkConfig): void {
    this.title(title ?? '');
    this.alarmGroup = alarmGroup ?? '';
    this.pointParameterViewModel(createAlarmIcon());
  }

  subscribeToAlarm(): void {
    if (this.subscription) subscribeToAlarms([this.subscription]);
  }

  unsubscribeFromAlarm(): void {
    if (this.subscription) unsubscribeFromAlarms([this.subscription]);
  }

  reset(): void {
    this.title('');
    this.alarmGroup = '';
    this.subscription = null;
  }

  protected change(title: string, alarmGroup: string, links: DisplayLinkViewModel[]): void {
    this.title(title);
    this.alarmGroup = alarmGroup;
    this.links(links);
    const icon = this.pointParameterViewModel.peek() as CellViewModel;
    clearAlarmIcon(icon);
    this.subscription = createAlarmSubscription(alarmGroup, icon);
  }
}
