import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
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

  override processViewDefinition(
    viewDefinition: ViewDefinitionRecord | null,
    previousState?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    log.loop`LinearMainContentViewModel::processViewDefinition | Previous state: ${previousState}`;
    super.processViewDefinition(viewDefinition, previousState, viewContext);
  }
}
