import { buildPage } from './buildPage.js';

/** Builds the pages that show every element of the libraries. */
export async function buildGallery() {
  await buildPage('src/primitives/gallery', 'gallery');
  await buildPage('src/trend/gallery', 'gallery/trend');
  await buildPage('src/limitstrend/gallery', 'gallery/limitstrend');
  await buildPage('hosts/trend/display', 'gallery/stationtrend');
}
