import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import type { Asset, AssetModel } from '#services/wire/generated/PointData.js';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion } from './ServerDataProxy.ts';

type ListCompletion = Completion<[tagName: string]>;

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.EVENT_ASSETMODEL_CHANGED]: AssetModel;
  }
}

/** The operator's equipment lists. The server knows a list, like the equipment in it, by its tag name. */
export class EquipmentListProvider {
  private static lastRequest = 0;
  /** The request that the asset model on the bus answers. */
  private static lastAnswered = 0;
  /** Tag names of the lists that were edited here, each with that of the list which has taken its place. */
  private static readonly successors = new Map<string, string>();

  /** Completes with the new list's tag name. */
  static createList(title: string, asset: string, listItems: string[], onCompleteCb?: ListCompletion): void {
    log.info`EquipmentListProvider::createList | ${title} in ${asset} | contains ${listItems.length} items`;
    ServerDataProvider.proxy().updateEquipmentList(
      null,
      asset,
      title,
      listItems,
      EquipmentListProvider.getOnCompleteCbForAssetChange((tagName) => {
        // A server may use the name of a deleted list again.
        EquipmentListProvider.successors.delete(tagName);
        onCompleteCb?.(tagName);
      }),
    );
  }

  /** Replaces the equipment in a list. */
  static updateList(name: string, listItems: string[], onCompleteCb?: ListCompletion): void {
    log.info`EquipmentListProvider::updateList | ${name} | contains ${listItems.length} items`;
    ServerDataProvider.proxy().updateEquipmentList(
      name,
      null,
      null,
      listItems,
      EquipmentListProvider.getOnCompleteCbForAssetChange(onCompleteCb),
    );
  }

  /** Puts a new list in the place of an old one, which stays when the server refuses the new one. */
  static editList(
    name: string,
    newTitle: string,
    newAsset: string,
    listItems: string[],
    onCompleteCb?: ListCompletion,
  ): void {
    log.info`EquipmentListProvider::editList | ${name} | Changed to ${newTitle} in ${newAsset} | contains ${listItems.length} items`;
    EquipmentListProvider.createList(newTitle, newAsset, listItems, (tagName) => {
      if (tagName) {
        EquipmentListProvider.successors.set(name, tagName);
        EquipmentListProvider.deleteList(name, (isDeleted) => {
          if (isDeleted) log.info`EquipmentListProvider::editList deleted | ${name}`;
          else log.error`EquipmentListProvider::editList not deleted | ${name}`;
        });
      }
      onCompleteCb?.(tagName);
    });
  }

  /** What has become of a list that was edited here, as often as it may have been. */
  static successorOf(name: string): string | undefined {
    const successor = EquipmentListProvider.successors.get(name);
    return successor && (EquipmentListProvider.successorOf(successor) ?? successor);
  }

  /** Keeps the list's equipment and its tag name. */
  static renameList(name: string, newTitle: string, onCompleteCb?: ListCompletion): void {
    log.info`EquipmentListProvider::renameList | ${name} | Changed to ${newTitle}`;
    ServerDataProvider.proxy().renameEquipmentList(
      name,
      newTitle,
      EquipmentListProvider.getOnCompleteCbForAssetChange(onCompleteCb),
    );
  }

  static deleteList(name: string, onCompleteCb?: Completion<[isDeleted: boolean]>): void {
    log.info`EquipmentListProvider::deleteList | ${name}`;
    ServerDataProvider.proxy().deleteEquipmentList(
      name,
      EquipmentListProvider.getOnCompleteCbForAssetChange(onCompleteCb),
    );
  }

  /** Publishes the reply to everyone who shows assets or lists, unless that to a later request has come before it. */
  static getAssetModel(onCompleteCb?: Completion<[isAnswered: boolean]>): void {
    const request = ++EquipmentListProvider.lastRequest;
    ServerDataProvider.proxy().getAssetModel((assetModel) => {
      if (assetModel && request > EquipmentListProvider.lastAnswered) {
        EquipmentListProvider.lastAnswered = request;
        bus.publish(Constants.EVENT_ASSETMODEL_CHANGED, assetModel);
      }
      onCompleteCb?.(assetModel !== null);
    });
  }

  /** What a list holds, as far as the latest asset model knows it. */
  static contentOf(name: string): string[] | undefined {
    const lists = bus.last(Constants.EVENT_ASSETMODEL_CHANGED)?.lists;
    const list = lists ? findAsset(lists, name) : undefined;
    return list?.children.map((equipment) => equipment.name);
  }

  /** A completion that asks for the changed asset model first. */
  static getOnCompleteCbForAssetChange<Result>(
    onCompleteCb?: Completion<[result: Result]>,
  ): (result: Result) => void {
    return (result) => {
      EquipmentListProvider.getAssetModel();
      onCompleteCb?.(result);
    };
  }
}

function findAsset(asset: Asset, name: string): Asset | undefined {
  if (asset.name === name) return asset;
  for (const child of asset.children) {
    const found = findAsset(child, name);
    if (found) return found;
  }
  return undefined;
}
