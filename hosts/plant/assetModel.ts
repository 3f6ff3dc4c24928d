/*
 * Builds the reply to a request for the asset model: the trees of assets and lists, copied at each
 * request with their equipment hung in as leaves.
 */
import { of } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { Assets } from '#services/wendrel/Assets.ts';
import { Points } from '#services/wendrel/Points.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import { type Asset, AssetModel } from '#services/wire/generated/PointData.js';

/** The assets and lists with the equipment in them. */
export const GetAssetModel: Handler = () =>
  of(
    ProtoUtils.buildAnyMessage(AssetModel, 'kyv.AssetModel', {
      assets: withEquipment(Assets.assets),
      lists: withEquipment(Assets.lists),
    }),
  );

function withEquipment(asset: Asset): Asset {
  const equipment = Points.filter(({ assets }) => assets.includes(asset.name));
  // The spread makes a new node, so the shared tree isn't filled with equipment again at every
  // request.
  return {
    ...asset,
    children: [
      ...asset.children.map(withEquipment),
      ...equipment.map(({ name, desc }) => ({ name, description: desc, children: [] })),
    ],
  };
}
