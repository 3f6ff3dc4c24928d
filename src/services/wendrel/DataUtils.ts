import type { Asset } from '#services/wire/generated/PointData.js';
import { Assets } from './Assets.ts';
import { type Point, Points } from './Points.ts';

/** Looks the plant's assets and points up by their exact names. */
export class DataUtils {
  static findAsset(name: string): Asset | null {
    return DataUtils.findAssetInAsset(Assets.assets, name) ?? DataUtils.findAssetInAsset(Assets.lists, name);
  }

  static findAssetInAsset(asset: Asset, name: string): Asset | null {
    if (asset.name === name) return asset;
    for (const child of asset.children) {
      const found = DataUtils.findAssetInAsset(child, name);
      if (found) return found;
    }
    return null;
  }

  /** The names of the asset and of everything below it. */
  static allAssetsIn(asset: Asset): string[] {
    return [asset.name, ...asset.children.flatMap(DataUtils.allAssetsIn)];
  }

  /** The points in any of the assets or below them. */
  static allPointsIn(...names: string[]): Point[] {
    const assets = new Set(
      names.flatMap((name) => {
        const asset = DataUtils.findAsset(name);
        return asset ? DataUtils.allAssetsIn(asset) : [];
      }),
    );
    return Points.filter((point) => point.assets.some((asset) => assets.has(asset)));
  }

  static findPoint(name: string): Point | null {
    return Points.find((point) => point.name === name) ?? null;
  }
}
