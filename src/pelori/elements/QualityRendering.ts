import ko from 'knockout';
// biome-ignore lint/style/noRestrictedImports: its one guard keeps the colours that were read before a failure
import { StationServices } from '#core/interop/StationServices.ts';
import { ColorUtils } from '#core/utils/ColorUtils.ts';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { CssUtils } from '#pelori/page/CssUtils.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import crossTemplate from './cross.html?raw';

/** One of the states that `QualityRendering` names; not the numbers of `IpsQualityUtils`. */
export type QualityRenderState = 0 | 1 | 2 | 3 | 4 | 5 | 6;

export interface QualityRenderInfo {
  /** Replaces the indicator's normal colour. */
  colour: string | null;
  state: QualityRenderState;
  /** Which indication set the colour. */
  indicateScanState: boolean;
  indicateBadState: boolean;
  indicateNaNState: boolean;
}

export interface QualityRenderRequest {
  value: number | string | null | undefined;
  quality: number | null | undefined;
  indicateScanState?: boolean | undefined;
  indicateBadState?: boolean | undefined;
  indicateNaNState?: boolean | undefined;
}

/** The element that each cross was last placed over; a template may have renewed it since the cross was made. */
const crossedElements = new WeakMap<SVGSVGElement, HTMLElement>();

/** Shows a value's quality on a graphic indicator: by an override colour and by a cross over it. */
export class QualityRendering {
  static readonly STATE_OK = 0;
  static readonly STATE_OFFSCAN = 1;
  static readonly STATE_BADVALUE = 2;
  static readonly STATE_NAN = 3;
  static readonly STATE_CONFIGERR = 4;
  static readonly STATE_NONSPECIFIC = 5;
  static readonly STATE_HIDDEN = 6;

  private static _offScanColour = '#808080';
  private static _badValueColour = '#0000FF';
  private static _nanColour = '#FF00FF';
  private static _configErrColour = '#FF0000';
  private static _initialised = false;

  static getRenderInfo(request: QualityRenderRequest): QualityRenderInfo {
    const info: QualityRenderInfo = {
      colour: null,
      state: QualityRendering.STATE_OK,
      indicateScanState: false,
      indicateBadState: false,
      indicateNaNState: false,
    };
    QualityRendering._initialise();

    const quality = request.quality ?? 0;
    if (IpsQualityUtils.getSecurityField(quality) === IpsQualityUtils.IPS_SECURITY_FIELD_DATA_NOT_AVAILABLE) {
      info.state = QualityRendering.STATE_HIDDEN;
      return info;
    }

    const indicate = (
      indication: 'indicateScanState' | 'indicateBadState' | 'indicateNaNState',
      colour: string,
    ) => {
      if (!request[indication]) return;
      info[indication] = true;
      info.colour = colour;
    };
    if (IpsQualityUtils.getQualityField(quality) === IpsQualityUtils.IPS_QUALITY_FIELD_BAD) {
      switch (IpsQualityUtils.getSubstatusField(quality)) {
        case IpsQualityUtils.IPS_QUALITY_BAD_OUT_OF_SERVICE:
          info.state = QualityRendering.STATE_OFFSCAN;
          indicate('indicateScanState', QualityRendering._offScanColour);
          break;
        case IpsQualityUtils.IPS_QUALITY_BAD_CONFIG_ERROR:
          info.state = QualityRendering.STATE_CONFIGERR;
          info.colour = QualityRendering._configErrColour;
          break;
        case IpsQualityUtils.IPS_QUALITY_BAD_NONSPECIFIC:
          info.state = QualityRendering.STATE_NONSPECIFIC;
          info.colour = QualityRendering._configErrColour;
          indicate('indicateBadState', QualityRendering._badValueColour);
          break;
        default:
          info.state = QualityRendering.STATE_BADVALUE;
          indicate('indicateBadState', QualityRendering._badValueColour);
      }
    }
    if (
      info.state === QualityRendering.STATE_OK &&
      (request.value == null || Number.isNaN(Number(request.value)))
    ) {
      info.state = QualityRendering.STATE_NAN;
      indicate('indicateNaNState', QualityRendering._nanColour);
    }
    return info;
  }

  /** Shows or hides the cross over an element, and tells whether it is visible now. */
  static applyCross(elem: HTMLElement, renderInfo: QualityRenderInfo, defaultCrossColour: string): boolean {
    const parent = elem.parentElement as HTMLElement;
    const present = parent.querySelector<SVGSVGElement>(':scope > .kyvCrossContainer svg');
    const { state } = renderInfo;
    if (state === QualityRendering.STATE_OK || state === QualityRendering.STATE_HIDDEN) {
      elem.classList.remove('kyvCrossBackground');
      if (present) present.style.display = 'none';
      return false;
    }
    elem.classList.add('kyvCrossBackground');
    const cross = present ?? createCross(parent);
    cross.style.display = 'inline';
    crossedElements.set(cross, elem);
    QualityRendering._positionCross(elem, cross);
    // An attribute, so that a style sheet's line colour outranks it.
    const colour = renderInfo.colour ?? defaultCrossColour;
    for (const line of cross.querySelectorAll('line')) line.setAttribute('stroke', colour);
    return true;
  }

  static _positionCross(elem: HTMLElement, crossElem: SVGSVGElement): void {
    const { top, left } = CssUtils.getOffsetPosition(elem);
    const { offsetWidth, offsetHeight } = elem;
    crossElem.style.height = `${offsetHeight}px`;
    crossElem.style.width = `${offsetWidth - 4}px`;
    crossElem.style.left = `${left + 2}px`;
    crossElem.style.top = `${top}px`;
  }

  private static _getColour(key: string, defaultColour: string): string {
    const setting: unknown = StationServices.getFrameworkSetting(key);
    if (setting == null) return defaultColour;
    log.debug`QualityRendering::_getColour | ${key} = ${setting} (${typeof setting}) | Retrieved colour from station settings`;
    if (typeof setting === 'number') return ColorUtils.bgrNumToRgbString(setting);
    return typeof setting === 'string' && setting !== '' ? setting : defaultColour;
  }

  /** Reads the station's colours, once. */
  private static _initialise(): void {
    if (QualityRendering._initialised) return;
    QualityRendering._initialised = true;
    try {
      QualityRendering._nanColour = QualityRendering._getColour(
        'Station\\NaNStateColor',
        QualityRendering._nanColour,
      );
      QualityRendering._offScanColour = QualityRendering._getColour(
        'OffscanColour',
        QualityRendering._offScanColour,
      );
      QualityRendering._badValueColour = QualityRendering._getColour(
        'Station\\BadStateColor',
        QualityRendering._badValueColour,
      );
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'QualityRendering::_initialise');
    }
  }
}

/** Adds a cross that follows its element when its surroundings change size, until it leaves the page. */
function createCross(parent: HTMLElement): SVGSVGElement {
  // The cross is placed relative to the parent.
  if (CssUtils.isStatic(parent)) parent.style.position = 'relative';
  const container = document.createElement('div');
  container.className = 'kyvCrossContainer';
  container.innerHTML = crossTemplate;
  parent.append(container);
  const cross = container.querySelector('svg');
  if (!cross) throw new Error('QualityRendinering | Cross Element not created');

  const follow = () => {
    const elem = crossedElements.get(cross);
    if (elem && cross.style.display !== 'none') QualityRendering._positionCross(elem, cross);
  };
  const subscription = bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, follow);
  // In a section that is closed, there is nothing to lie over yet.
  const observer = new ResizeObserver(follow);
  observer.observe(parent);
  ko.utils.domNodeDisposal.addDisposeCallback(cross, () => {
    subscription.dispose();
    observer.disconnect();
  });
  return cross;
}
