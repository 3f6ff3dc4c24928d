/*
 * Draws an alarm word as a symbol from a sheet, with classes for its state and a spoken
 * description. Each update passes through two steps: willUpdate decides whether the icon listens
 * for the beat, and updated then writes symbol, classes and label straight into the rendered
 * elements. Both decode the word anew and ask getAlarmIcon, so what is drawn and whether it blinks
 * rest on the same choice. The phase itself arrives in blink, which changes two classes and leaves
 * the rest alone.
 */
import { html, type PropertyValues, unsafeCSS } from 'lit';
import { type Alarm, AlarmUtils } from '#core/utils/AlarmUtils.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { NotifIcon } from '#primitives/components/shared/NotifIcon.ts';
import styles from './AlarmIconElement.css?inline';

/**
 * Has no bindings, so rendering again leaves alone the attributes that updated has set by hand.
 */
const TEMPLATE = html`<svg class="alarmicon" role="img"><use id="alarmicon_use"></use></svg>`;

/** The state of an alarm or a recommendation: its shape tells the priority, its blinking that nobody has answered. */
export class AlarmIconElement extends NotifIcon {
  static override properties = {
    alarmState: { type: Number },
    type: { type: String },
  };

  static override styles = unsafeCSS(styles);

  /** The alarm word. */
  alarmState: number | null = 0;
  /** "alarm" or "recommendation". */
  type: string | null = 'alarm';

  constructor() {
    // Environment is read as the icon is constructed, so a page has to register its sheet before
    // it creates icons.
    super(Environment.logger, Environment.localisation, Environment.svgPath);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-alarmicon', AlarmIconElement);
  }

  /** A moved icon looks at its alarm again, so that it goes on blinking. */
  override connectedCallback(): void {
    super.connectedCallback();
    // Named without an old value, alarmState counts as changed although the word is the same.
    // Before the first update this is not needed, as that looks at the alarm anyway.
    if (this.hasUpdated) this.requestUpdate('alarmState');
  }

  protected override render() {
    return TEMPLATE;
  }

  /** An end of the blinking is drawn with the update that it comes from. */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (!changed.has('alarmState') && !changed.has('blinkDisabled')) return;
    const alarm = AlarmUtils.createAlarm(this.getAlarmState());
    // Without a symbol nobody would see it blink.
    if (alarm.acknowledged || this.blinkDisabled || !this.getAlarmIcon(alarm)) this.unsubscribeBlinkEvents();
    else this.subscribeBlinkEvents();
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const use = this.querySelector('#alarmicon_use');
    if (!use) return;
    if (changed.has('alarmState') || changed.has('blinkDisabled')) {
      this.onAlarmStateOrBlinkDisabledUpdated(use);
    }
    if (changed.has('blink')) this.onBlinkUpdated(use);
  }

  onAlarmStateOrBlinkDisabledUpdated(use: Element): void {
    const alarm = AlarmUtils.createAlarm(this.getAlarmState());
    const icon = this.getAlarmIcon(alarm);
    this.setAlarmSvg(use, icon);
    const classes = [
      icon || 'none',
      alarm.isRtn ? 'rtn' : this.family,
      alarm.acknowledged ? 'ack' : 'unack',
      alarm.questionable && alarm.disabled && 'questionable-disabled',
    ];
    // Replaces the whole list, so classes of the former state go, and the blink class with them;
    // the next call puts that back.
    use.setAttribute('class', classes.filter(Boolean).join(' '));
    this.onBlinkUpdated(use);
    this.describe(alarm, icon);
  }

  onBlinkUpdated(use: Element): void {
    use.classList.toggle('blinkon', this.blink === NotifIcon.BlinkOn);
    use.classList.toggle('blinkoff', this.blink === NotifIcon.BlinkOff);
  }

  override unsubscribeBlinkEvents(): void {
    super.unsubscribeBlinkEvents();
    // With blinking disabled the phase belongs to whoever set it and stays. Otherwise the icon
    // would freeze in whichever phase the last beat left.
    if (!this.blinkDisabled) this.blink = NotifIcon.BlinkOff;
  }

  getAlarmState(): number {
    return this.alarmState ?? 0;
  }

  /**
   * The order of the questions is the order of precedence: a high alarm both shelved and
   * questionable gives "high-shelved". A recommendation skips suppressed, shelved and questionable
   * and shows its bare priority. The result is empty when there is neither a special state nor a
   * priority, as for the word 0.
   */
  getAlarmIcon(alarm: Alarm): string {
    const isAlarm = this.family === 'alarm';
    if (alarm.isDisabled()) return 'disabled';
    if (alarm.pointDisabled) return 'pointdisabled';
    if (isAlarm && alarm.suppressed) return 'suppressed';
    const priority = alarm.priorityName;
    if (isAlarm && alarm.shelved) return priority ? `${priority}-shelved` : 'shelved';
    return isAlarm && alarm.questionable && priority ? `${priority}-questionable` : priority;
  }

  setAlarmSvg(use: Element, name: string): void {
    this.setSvg(use, `${this.family}-${name}`);
  }

  private get family(): string {
    return (this.type ?? '').toLowerCase();
  }

  /** Says what the icon shows: "high alarm, shelved, returned to normal, not acknowledged". */
  private describe(alarm: Alarm, icon: string): void {
    const priority = alarm.priorityName;
    // Leaves what the symbol says beyond the priority: "high-shelved" becomes "shelved",
    // "pointdisabled" becomes "point disabled", and plain "high" becomes empty and is filtered out
    // below.
    const state = icon.replace(priority, '').replace('-', '').replace('point', 'point ');
    const words = [
      `${priority} ${this.family}`.trim(),
      state,
      alarm.isRtn && 'returned to normal',
      alarm.acknowledged ? 'acknowledged' : 'not acknowledged',
    ];
    const graphic = this.querySelector('.alarmicon');
    graphic?.setAttribute('aria-label', words.filter(Boolean).join(', '));
    graphic?.setAttribute('aria-hidden', String(!icon));
  }
}
