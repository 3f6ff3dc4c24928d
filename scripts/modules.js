import { resolve } from 'node:path';

/** What the names stand for that a page's import map answers, where there is no import map. */
export const MODULES = {
  pelori: resolve('src/pelori/shapes/api.ts'),
  CorvaneServices: resolve('src/services/grpcweb/library.ts'),
};
