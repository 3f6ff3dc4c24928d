import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { type ItemData, itemOf } from './ItemDetailBinding.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { readMember } from './shownParameter.ts';

interface ProxyRequest {
  point: string;
  param: string;
  securityLevel: number;
}

/**
 * One of the station's own elements in the page. The station answers a click on it with what it has for the element's
 * point, which no script of a page could open.
 */
export interface ShapeProxy extends HTMLElement {
  /** Whether the station has anything for this point. */
  accepts(request: ProxyRequest): boolean;
  /** Calls back once the station has taken the point over. */
  bindTo(request: ProxyRequest, onBound: () => void): void;
  PopupPageName?: string;
}

/** Opens the station's own details of an element's point. Where the page has no proxy it leaves every click alone. */
abstract class ShapeProxyBinding {
  abstract readonly proxyElementId: string;
  /** The proxy's own properties for its point and its parameter. */
  abstract readonly pointCustomPropertyName: string;
  abstract readonly paramCustomPropertyName: string;

  /** The proxy has one point at a time: an earlier request would open what the latest one asks for. */
  private latest: ProxyRequest | undefined;

  constructor(
    private readonly bindingName: string,
    private readonly className: string,
    private readonly mandatory: readonly string[],
  ) {}

  get proxy(): ShapeProxy | null {
    return document.getElementById(this.proxyElementId) as ShapeProxy | null;
  }

  readonly init = (element: Element): void => {
    ko.utils.domNodeDisposal.addDisposeCallback(element, () =>
      element.removeEventListener('click', this.onClickHandler),
    );
  };

  readonly update = (
    element: Element,
    valueAccessor: () => Record<string, unknown> & { data?: ItemData; enabled?: MaybeObservable<unknown> },
  ): void => {
    if (!this.proxy) return;
    const value = valueAccessor();
    const missing = this.mandatory.find((option) => value[option] == null);
    if (missing) throw new Error(`${missing} property for ${this.bindingName} binding is required`);
    const isEnabled = ConvUtil.toBool(ko.unwrap(value.enabled));
    element.classList.toggle(this.className, isEnabled);
    // The browser adds the same listener only once, however often this runs.
    if (isEnabled) element.addEventListener('click', this.onClickHandler);
    else element.removeEventListener('click', this.onClickHandler);
  };

  readonly onClickHandler = ({ currentTarget }: Event): void => void this.onClick(currentTarget as Element);

  /** Answers false when the station opens something for the element. */
  readonly onClick = (element: Element): boolean => {
    log.loop`ShapeProxyBinding::onClick | ${this.bindingName}`;
    const { proxy } = this;
    const item = itemOf(element);
    if (!proxy || !item) return true;
    const { source } = item;
    const request = {
      point: readMember(source, 'dataRefPoint'),
      param: readMember(source, 'dataRefParam'),
      securityLevel: readMember(source, 'securityLevel'),
    };
    if (!proxy.accepts(request)) return true;
    this.prepare(proxy, item);
    this.latest = request;
    proxy.bindTo(request, () => {
      if (this.latest === request) proxy.click();
    });
    return false;
  };

  protected prepare(_proxy: ShapeProxy, _item: PointParamViewModel): void {}
}

/** Opens the faceplate of an element's point. */
export class ShapeFaceplateBinding extends ShapeProxyBinding {
  readonly proxyElementId = 'shapefaceplateproxy';
  readonly pointCustomPropertyName = 'ShapeFaceplateProxyPoint';
  readonly paramCustomPropertyName = 'ShapeFaceplateProxyParam';

  constructor() {
    super('kyvFaceplate', 'kyv.faceplate', ['data', 'enabled']);
  }
}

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
    proxy.PopupPageName = readMember(behavior, 'popupDisplayFile').replace(/\{%point%\}/gi, () =>
      readMember(source, 'dataRefPoint'),
    );
    proxy.setAttribute('POSITIONING', ShapePopupBinding.POSITIONING_AUTO);
  }
}
