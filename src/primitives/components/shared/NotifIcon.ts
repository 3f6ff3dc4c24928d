import type { PropertyDeclarations } from 'lit';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import type { ElementLocalisation, ElementLogger } from './Environment.ts';
import { Primitive } from './Primitive.ts';

const XLINK = 'http://www.w3.org/1999/xlink';
const STATION_BLINK_EVENT = 'onblink';

/** The station puts what it has to say into attributes of its events. */
type StationEvent = Event & { getAttribute(name: string, flags: number): unknown };

/**
 * An icon of the icon sheet that blinks while what it stands for waits for an answer. It keeps no timer: the page, or
 * the station around it, sets the pace for all of them, and only a blinking icon listens.
 */
export class NotifIcon extends Primitive {
  static readonly BlinkOn = 'on';
  static readonly BlinkOff = 'off';

  static override properties: PropertyDeclarations = {
    blinkDisabled: { type: Boolean },
    blink: { type: String },
  };

  blinkDisabled = false;
  /** The phase that shows, `BlinkOn` or `BlinkOff`. */
  blink: string | null = NotifIcon.BlinkOff;

  private readonly stationPage = document.getElementById('StnEvtReflector') && SorvikUtils.getPage();
  private isSubscribed = false;

  constructor(
    logger: ElementLogger,
    readonly localisation: ElementLocalisation,
    private readonly svgPath: string | null | undefined,
  ) {
    super(logger);
  }

  /** An icon outside the document never listens: nobody would end it. */
  subscribeBlinkEvents(): void {
    if (this.isSubscribed || !this.isConnected) return;
    this.isSubscribed = true;
    if (!this.stationPage) document.addEventListener('BlinkEvent', this.setBlink);
    else if (this.stationPage.attachEvent) {
      this.stationPage.attachEvent(STATION_BLINK_EVENT, this.setSorvikBlink);
    } else this.stationPage.addEventListener(STATION_BLINK_EVENT, this.setSorvikBlink);
  }

  unsubscribeBlinkEvents(): void {
    if (!this.isSubscribed) return;
    this.isSubscribed = false;
    document.removeEventListener('BlinkEvent', this.setBlink);
    this.stationPage?.detachEvent?.(STATION_BLINK_EVENT, this.setSorvikBlink);
    this.stationPage?.removeEventListener(STATION_BLINK_EVENT, this.setSorvikBlink);
  }

  readonly setBlink = (event: Event): void => {
    this.blink = (event as CustomEvent).detail === true ? NotifIcon.BlinkOn : NotifIcon.BlinkOff;
  };

  readonly setSorvikBlink = (event: Event): void => {
    const isOn = String((event as StationEvent).getAttribute('OnBlink', 0)) === 'true';
    this.blink = isOn ? NotifIcon.BlinkOn : NotifIcon.BlinkOff;
  };

  /** Shows a symbol of the sheet, or of the page itself when the page has named no sheet. */
  setSvg(element: Element, svgId: string): void {
    const reference = `${this.svgPath ?? ''}#${svgId}`;
    if (element.getAttributeNS(XLINK, 'href') === reference) return;
    element.setAttributeNS(XLINK, 'xlink:href', reference);
  }

  override dispose(): void {
    super.dispose();
    this.unsubscribeBlinkEvents();
  }
}
