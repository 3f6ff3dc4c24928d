/*
 * Ties the shared click handling to the page's faceplate proxy and requires a value for data and
 * enabled.
 */
import { ShapeProxyBinding } from './ShapeProxyBinding.ts';

export class ShapeFaceplateBinding extends ShapeProxyBinding {
  readonly proxyElementId = 'shapefaceplateproxy';
  readonly pointCustomPropertyName = 'ShapeFaceplateProxyPoint';
  readonly paramCustomPropertyName = 'ShapeFaceplateProxyParam';

  constructor() {
    super('kyvFaceplate', 'kyv.faceplate', ['data', 'enabled']);
  }
}
