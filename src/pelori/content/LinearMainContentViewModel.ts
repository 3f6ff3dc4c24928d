import { Constants } from '#pelori/page/Constants.ts';
import { MainContentViewModelBase } from './MainContentViewModelBase.ts';

/** Sections one below the other: tables, cards and trends under the view's banners. */
export class LinearMainContentViewModel extends MainContentViewModelBase {
  override VIEW_TEMPLATE_NAME = 'kyvLinearMainContentViewTemplate';
  override readonly pagePartFilter = [
    Constants.VISUALIZATION_TABLE,
    Constants.VISUALIZATION_BANNER,
    Constants.VISUALIZATION_CARD,
    Constants.VISUALIZATION_RELATIONS_TABLE,
    Constants.VISUALIZATION_FRAME,
    Constants.VISUALIZATION_TREND,
  ];
}
