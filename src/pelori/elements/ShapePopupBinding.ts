/*
 * Hands a clicked element's point to the popup proxy, once that proxy knows which display to open.
 * The base class calls prepare after the proxy accepts the request and before binding it.
 */
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { type ShapeProxy, ShapeProxyBinding } from './ShapeProxyBinding.ts';

/** Opens the display that the server names for an element's popup. */
export class ShapePopupBinding extends ShapeProxyBinding {
  static readonly POSITIONING_AUTO = '0';
  static readonly POSITIONING_ABSOLUTE = '1';

  readonly proxyElementId = 'shapepopupproxy';
  readonly pointCustomPropertyName = 'ShapePopupProxyPoint';
  readonly paramCustomPropertyName = 'ShapePopupProxyParam';

  constructor() {
    super('kyvPopup', 'kyv.popup', ['data', 'enabled', 'displayFile']);
  }

  protected override prepare(proxy: ShapeProxy, { source, behavior }: PointParamViewModel): void {
    // With point P1, "{%POINT%}_detail" becomes "P1_detail"; the replacer function keeps a $
    // literal.
    proxy.PopupPageName = behavior.popupDisplayFile().replace(/\{%point%\}/gi, () => source.dataRefPoint());
    proxy.setAttribute('POSITIONING', ShapePopupBinding.POSITIONING_AUTO);
  }
}
