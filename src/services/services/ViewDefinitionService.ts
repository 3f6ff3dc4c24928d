/*
 * Asks the server for views and remembers the id of each one that arrives. An arriving view is
 * kept alive at once and then in every round of the timer, until destroyView takes its id off the
 * list. Disposal stops the timer and destroys what is left. Requests are sent when the returned
 * streams are subscribed, but destroyView changes the list as soon as it is called.
 */
import { map, type Observable, tap } from 'rxjs';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import {
  ViewDefinition,
  ViewDefOptions,
  ViewDestroyed,
  ViewId,
} from '#services/wire/generated/EquipmentServices.js';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/** Fetches view definitions and keeps the fetched views alive at the server until they are destroyed. */
export class ViewDefinitionService extends ServiceBase {
  /**
   * In milliseconds, which makes four minutes.
   */
  static readonly keepAlivePeriod = 240_000;

  /** An id that the server gave twice stands here twice. */
  private viewIdList: string[] = [];
  private readonly stopKeepAlive: () => void;

  constructor(lumeo: MessageBus) {
    super(lumeo);
    this.stopKeepAlive = repeatSteadily(() => this.keepAliveTimer(), ViewDefinitionService.keepAlivePeriod);
  }

  /**
   * @param context JSON text
   * @param options JSON text
   */
  getViewDefinition(context: string, options: string): Observable<ViewDefinition> {
    log.info`ViewDefinitionService::getViewDefinition | GetViewDefinition | context: ${context}, options: ${options}`;
    return sendRequest(this.lumeo, 'EquipmentManager::GetViewDefinition::ViewDefOptions', ViewDefOptions, {
      context,
      options,
    }).pipe(
      map((reply) => ViewDefinition.decode(reply.value)),
      tap(({ id }) => {
        // Runs for each answer, so a stream that is subscribed twice adds two ids, each of which
        // needs its own destroyView.
        this.viewIdList.push(id);
        // The next round may be almost four minutes away, so the first keep-alive doesn't wait for
        // it. Its failure must not disturb the caller, who already has the view.
        ignoreFailure(this.keepAlive(id));
      }),
    );
  }

  /** Yields whether the server destroyed the view. */
  destroyView(viewId: string): Observable<boolean> {
    const index = this.viewIdList.indexOf(viewId);
    log.info`ViewDefinitionService::FindingViewIdInList | Destroying View | viewId: ${viewId} | index: ${index}`;
    // Removes one entry only: a view fetched twice stays alive until its second destruction.
    // Without the check, an unknown id would give -1 and splice would remove the last view
    // instead. The request is made in either case.
    if (index >= 0) this.viewIdList.splice(index, 1);
    log.info`ViewDefinitionService::destroyView | Destroying View | viewId: ${viewId}`;
    return sendRequest(this.lumeo, 'EquipmentManager::DestroyView::ViewId', ViewId, { id: viewId }).pipe(
      map((reply) => ViewDestroyed.decode(reply.value).destroyed),
    );
  }

  /** Yields true; a view that the server doesn't keep alive fails. */
  keepAlive(viewId: string): Observable<true> {
    // The content of the answer isn't read; that it arrives is what counts.
    return sendRequest(this.lumeo, 'EquipmentManager::KeepPageViewAlive::ViewId', ViewId, {
      id: viewId,
    }).pipe(map(() => true));
  }

  override dispose(): void {
    this.stopKeepAlive();
    const viewIds = this.viewIdList;
    // The list is emptied before the loop because destroyView removes ids from it. Looping over
    // the same array would skip entries: with v1 and v2, removing v1 moves v2 to the front and the
    // loop ends before reaching it. A second disposal finds nothing to destroy.
    this.viewIdList = [];
    for (const viewId of viewIds) {
      this.destroyView(viewId).subscribe({
        error: () => log.error`ViewDefinitionService::dispose | Unable to destroy ViewId: ${viewId}`,
      });
    }
  }

  private keepAliveTimer(): void {
    log.info`ViewDefinitionService::keepAliveTimer | Sending keep alives for ${this.viewIdList.length} ViewDefs`;
    for (const viewId of this.viewIdList) {
      // A failure is only logged, and the view stays on the list for the next round.
      this.keepAlive(viewId).subscribe({
        error: (error) =>
          log.error`ViewDefinitionService::keepAliveTimer | Unable to send ViewDef ${viewId} keepAlive ${error}`,
      });
    }
  }
}
