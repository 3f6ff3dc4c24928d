import { EMPTY, of } from 'rxjs';
import { AssetModel } from '#services/wire/generated/PointData.js';
import type { Handler } from './App.ts';
import { Assets } from './Assets.ts';
import { ProtoUtils } from './ProtoUtils.ts';

/** The simulated server's point data: the asset model; histories stay unanswered. */
export class PointDataService {
  readonly GetAssetModel: Handler = () =>
    of(ProtoUtils.buildAnyMessage(AssetModel, 'kyv.AssetModel', Assets));

  readonly GetPointHistory: Handler = () => EMPTY;
}
