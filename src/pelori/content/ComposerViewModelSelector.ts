import { ViewModelSelector, type ViewModelTypeConfig } from '#pelori/elements/ViewModelSelector.ts';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { BannerViewModel, FooterViewModel } from '#pelori/tables/BannerViewModel.ts';
import { MenuViewModel } from '#pelori/tables/MenuViewModel.ts';
import { ParameterListViewModel } from '#pelori/tables/ParameterListViewModel.ts';
import { TabularViewModel } from '#pelori/tables/TabularViewModel.ts';
import { FrameViewModel } from './FrameViewModel.ts';
import { NotificationListContainerViewModel } from './NotificationListContainerViewModel.ts';
import { TrendContainerViewModel } from './TrendContainerViewModel.ts';

/** A table opens its cursor at once and always starts with its first rows. */
const TABLE = { autoSubscribe: true, persistOffset: false };

const sections: Record<string, [new () => ContentViewModelBase, ViewModelTypeConfig]> = {
  tabular: [TabularViewModel, { viewTemplateName: 'kyvTableViewTemplate', ...TABLE }],
  menu: [MenuViewModel, { getAllRows: true, ...TABLE }],
  relationshipsTable: [TabularViewModel, { viewTemplateName: 'kyvTableViewTemplate', ...TABLE }],
  banner: [BannerViewModel, { viewTemplateName: 'kyvBannerViewTemplate', autoSubscribe: true }],
  footer: [FooterViewModel, { viewTemplateName: 'kyvFooterViewTemplate', autoSubscribe: true }],
  card: [TabularViewModel, { viewTemplateName: 'kyvCardViewTemplate', ...TABLE }],
  frame: [FrameViewModel, { viewTemplateName: 'kyvFrameViewTemplate' }],
  trend: [TrendContainerViewModel, { viewTemplateName: 'kyvTrendContainerViewTemplate' }],
  parameters: [ParameterListViewModel, { viewTemplateName: 'kyvParametersViewTemplate' }],
  notificationList: [
    NotificationListContainerViewModel,
    { viewTemplateName: 'kyvNotificationListContainerViewTemplate' },
  ],
};

/** Creates the sections of a view by the types of its parts. */
export class ComposerViewModelSelector extends ViewModelSelector {
  static register(): void {
    for (const [type, [section, config]] of Object.entries(sections)) {
      ViewModelSelector.addViewModelType(type, section, config);
    }
  }

  /** Null for an unknown type. The layout initialises the section. */
  static override createViewModel(strType: string): ContentViewModelBase | null {
    return ViewModelSelector.createViewModel(strType) as ContentViewModelBase | null;
  }

  /** The one record that stands for a type, whatever the case of its name; undefined for an unknown type. */
  static configOf(strType: string): ViewModelTypeConfig | undefined {
    return ViewModelSelector.viewModelTypes.get(strType.toLowerCase())?.config;
  }
}
