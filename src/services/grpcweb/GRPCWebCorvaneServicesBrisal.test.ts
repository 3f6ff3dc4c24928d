import { filter, firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { AssetModel } from '#services/wire/generated/PointData.js';
import { GRPCWebCorvaneServicesBrisal } from './GRPCWebCorvaneServicesBrisal.ts';

test('offers point data once registered', async () => {
  const server = await StationServer.start({ port: 0 });
  const model = AssetModel.encode({ assets: { name: 'Plant' } });
  server.answer('PointData::GetAssetModel::Empty', () => [AnyUtils.packAny('kyv.AssetModel', model)]);
  const library = new GRPCWebCorvaneServicesBrisal();
  expect(library.pointDataService).toBeUndefined();
  const ready = firstValueFrom(library.events.pipe(filter(({ message }) => message === 'Ready')));
  library.register(
    { debug() {}, info() {}, warn() {}, error() {}, exception() {} },
    {
      url: `${server.url}/station/data`,
      sessionInfo: { dataSessionId: '', accessToken: '', idToken: '' },
    },
  );
  await ready;
  const answer = library.pointDataService?.getAssetModel();
  expect(answer && (await firstValueFrom(answer))).toMatchObject({ assets: { name: 'Plant' } });
  library.dispose();
  await server.stop();
});
