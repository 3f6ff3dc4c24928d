import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion, RequestRecord, ViewDefinitionRecord } from './ServerDataProxy.ts';

export interface ViewDefinitionRequest {
  context: RequestRecord;
  viewOptions?: RequestRecord;
  onCompleteCb?: Completion<[viewId: string | null, viewDefinition: ViewDefinitionRecord | null]>;
}

/** Asks the server what to show for a point, and releases the view that it keeps for the answer. */
export class ViewDefinitionProvider {
  static getViewDefinition({ context, viewOptions, onCompleteCb }: ViewDefinitionRequest): void {
    ServerDataProvider.proxy().getViewDefinition(context, viewOptions, onCompleteCb);
  }

  static destroyView(viewId: string | null | undefined): void {
    if (viewId != null) ServerDataProvider.proxy().destroyView(viewId);
  }
}
