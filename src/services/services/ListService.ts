import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import {
  DeletePointListRequest,
  PointListDeleted,
  PointListRenamed,
  PointListUpdate,
  RenamePointListRequest,
  UpdatePointListRequest,
} from '#services/wire/generated/EquipmentServices.js';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/** Edits the operator's point lists, which the server knows by their tag names. */
export class ListService extends ServiceBase {
  /**
   * Replaces what a list holds, or makes a new list when there is no tag; yields the list's tag.
   * @param asset holds the new list
   * @param points tags
   */
  updatePointList(
    tag: string | null | undefined,
    asset: string | null | undefined,
    description: string | null | undefined,
    points: string[],
  ): Observable<string> {
    log.info`ListService::updatePointList | Update point list | tag: ${tag}, asset: ${asset}, description: ${description}, no. points: ${points.length}`;
    return sendRequest(
      this.lumeo,
      'EquipmentManager::UpdatePointList::UpdatePointListRequest',
      UpdatePointListRequest,
      { tag, asset, description, points },
    ).pipe(map((reply) => PointListUpdate.decode(reply.value).tagUpdate));
  }

  /** Yields whether the server deleted the list. */
  deletePointList(tag: string): Observable<boolean> {
    log.info`ListService::deletePointList | Delete point list | tag: ${tag}`;
    return sendRequest(
      this.lumeo,
      'EquipmentManager::DeletePointList::DeletePointListRequest',
      DeletePointListRequest,
      { tag },
    ).pipe(map((reply) => PointListDeleted.decode(reply.value).destroyed));
  }

  /** Yields the list's tag. */
  renamePointList(tag: string, description: string): Observable<string> {
    log.info`ListService::renamePointList | Rename point list | tag: ${tag}, new description: ${description}`;
    return sendRequest(
      this.lumeo,
      'EquipmentManager::RenamePointList::RenamePointListRequest',
      RenamePointListRequest,
      { tag, description },
    ).pipe(map((reply) => PointListRenamed.decode(reply.value).tag));
  }
}
