/** A point's alarm state, decoded from its alarm word: the priority in bits 4 to 6, status flags from bit 8 on. */
export class Alarm {
  /**
   * The priorities are compared with the word as it stands. They overlap: 0x30 contains the bits
   * of 0x20 and 0x10.
   */
  static readonly critical = 0x40;
  static readonly urgent = 0x30;
  static readonly high = 0x20;
  static readonly low = 0x10;
  static readonly none = 0;

  /**
   * The flags apply to the word after a shift by 8, so 1 here is 0x100 in the word and 64 is
   * 0x4000.
   */
  static readonly RequiresAcknowledge = 1;
  static readonly Acknowledged = 2;
  static readonly Condition = 4;
  static readonly Quality = 8;
  static readonly Shelved = 16;
  static readonly Suppressed = 32;
  static readonly Disabled = 64;
  static readonly PointDisabled = 2048;
  static readonly PointInhibited = 8192;

  /** Whether the alarm condition has returned to normal. */
  readonly isRtn: boolean;
  readonly acknowledged: boolean;
  readonly shelved: boolean;
  readonly suppressed: boolean;
  readonly requiredAck: boolean;
  readonly disabled: boolean;
  readonly pointDisabled: boolean;
  readonly questionable: boolean;
  readonly priority: number;

  constructor(alarmState: number) {
    const has = (flag: number) => ((alarmState >> 8) & flag) !== 0;
    // The flag says that the condition is still active, so a word of 0 counts as returned to
    // normal.
    this.isRtn = !has(Alarm.Condition);
    this.acknowledged = has(Alarm.Acknowledged);
    this.shelved = has(Alarm.Shelved);
    this.suppressed = has(Alarm.Suppressed);
    this.requiredAck = has(Alarm.RequiresAcknowledge);
    this.disabled = has(Alarm.Disabled);
    this.pointDisabled = has(Alarm.PointDisabled);
    this.questionable = has(Alarm.Quality);
    this.priority = this.parseAlarmPriority(alarmState);
  }

  /** Empty without a priority. */
  get priorityName(): string {
    switch (this.priority) {
      case Alarm.critical:
        return 'critical';
      case Alarm.urgent:
        return 'urgent';
      case Alarm.high:
        return 'high';
      case Alarm.low:
        return 'low';
      default:
        return '';
    }
  }

  parseAlarmPriority(alarmState: number): number {
    const descending = [Alarm.critical, Alarm.urgent, Alarm.high, Alarm.low];
    // All bits of a priority have to be set, and the highest is tried first. For 0x30 the order
    // matters, since high and low would match as well; 0x20 alone fails the test for urgent.
    return descending.find((priority) => (alarmState & priority) === priority) ?? Alarm.none;
  }

  isDisabled(): boolean {
    // An alarm that has gone but was never acknowledged, and has no priority left, such as 0x0100.
    const unansweredWithoutPriority = this.priority === Alarm.none && this.isRtn && !this.acknowledged;
    // Without the request for an acknowledgement the answer is false even if the disabled flag is
    // set, as in 0x4020.
    return this.requiredAck && (this.disabled || unansweredWithoutPriority);
  }

  /** Despite its name, true when there is nothing to show. */
  inAlarm(): boolean {
    // Shelved and suppressed alarms get no exception here: with a priority they still count as
    // something to show.
    return this.priority === Alarm.none && !this.isDisabled() && !this.pointDisabled;
  }
}

export class AlarmUtils {
  static createAlarm(alarmState: number): Alarm {
    return new Alarm(alarmState);
  }
}
