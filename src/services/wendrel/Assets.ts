import type { Asset } from '#services/wire/generated/PointData.js';

function asset(name: string, description: string, children: Asset[] = []): Asset {
  return { name, description, children };
}

export const Assets = {
  lists: asset('$LISTS', 'Lists', [asset('$LIST01', 'My Day'), asset('$LIST02', 'My Week')]),
  assets: asset('$ASSETMODEL', 'Assets', [
    asset('$OIL', 'Oil and Gas'),
    asset('$OVEN', 'Calvessa'),
    asset('$METER', 'Durnaby'),
    asset('$REGTEST', 'Regression Test'),
  ]),
};
