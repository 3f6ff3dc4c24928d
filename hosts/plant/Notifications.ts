import { interval, merge, Subject, share, tap } from 'rxjs';
import { Alarm } from '#core/utils/AlarmUtils.ts';
import { Points } from '#services/wendrel/Points.ts';
import { NotifActionType, NotifSubscribeType } from '#services/wire/generated/Notification.js';

export type FieldValue = string | number | Date;

export interface NotificationRecord {
  cookie: string;
  type: NotifSubscribeType;
  /** Alarm word: the priority in bits 4 to 6, status flags from bit 8 on. */
  state: number;
  fields: Record<string, FieldValue>;
}

const flags = (...names: number[]): number => names.reduce((word, flag) => word | flag, 0) << 8;
const ACTIVE = flags(Alarm.RequiresAcknowledge, Alarm.Condition);
const ACKNOWLEDGED = flags(Alarm.Acknowledged);
const SHELVED = flags(Alarm.Shelved);

const PRIORITIES = [Alarm.low, Alarm.high, Alarm.urgent, Alarm.critical];
/** Each with its limit, and the way in which a value is beyond it. */
const CONDITIONS = [
  { name: 'PVHIGH', limit: 90, beyond: 1 },
  { name: 'PVLOW', limit: 20, beyond: -1 },
  { name: 'DEVHIGH', limit: 10, beyond: 1 },
  { name: 'PVHIHI', limit: 95, beyond: 1 },
] as const;
const SYSTEM_CONDITIONS = ['Server redundancy lost', 'Disk nearly full', 'Controller not answering'];
const CHANGE_PERIOD_MS = 20_000;
const MINUTE_MS = 60_000;

/** What the plant reports. Every 20 s an alarm comes back or returns to normal, as long as somebody looks. */
export class Notifications {
  readonly records: NotificationRecord[] = [];
  private readonly acted = new Subject<void>();
  readonly changes = merge(this.acted, interval(CHANGE_PERIOD_MS).pipe(tap(() => this.changeOldest()))).pipe(
    share(),
  );

  constructor() {
    const wells = Points.filter(({ type }) => type === 'well');
    for (let index = 0; index < 40; index++) {
      const priority = PRIORITIES[index % 4] ?? 0;
      const state = priority | ACTIVE | (index % 3 ? 0 : ACKNOWLEDGED) | (index % 13 === 12 ? SHELVED : 0);
      const point = wells[(index * 7) % wells.length];
      const { name, limit, beyond } = CONDITIONS[index % CONDITIONS.length] ?? CONDITIONS[0];
      this.add(NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS, state, index * 7, {
        description: `Gas flow of ${point?.desc}`,
        source: point?.name ?? '',
        primaryequipment: point?.name ?? '',
        conditionname: name,
        priority,
        value: limit + (beyond * (index + 1)) / 10,
        alarmlimit: limit,
        units: 'E3M3',
      });
    }
    SYSTEM_CONDITIONS.forEach((condition, index) => {
      const state = (PRIORITIES[index + 1] ?? 0) | ACTIVE;
      this.add(NotifSubscribeType.NOTIFSUBSCRIBETYPE_SYSTEMALARMS, state, index * 50, {
        description: condition,
        source: `SERVER${index + 1}`,
        conditionname: 'FAILURE',
        locationtagname: 'Control room',
      });
    });
    for (let index = 0; index < 30; index++) {
      const type =
        index % 3
          ? NotifSubscribeType.NOTIFSUBSCRIBETYPE_LOCALEVENTS
          : NotifSubscribeType.NOTIFSUBSCRIBETYPE_GLOBALEVENTS;
      const point = wells[(index * 5) % wells.length];
      this.add(type, 0, index * 11, {
        description: `Gas flow of ${point?.desc}`,
        source: point?.name ?? '',
        primaryequipment: point?.name ?? '',
        conditionname: CONDITIONS[index % CONDITIONS.length]?.name ?? '',
        action: ['', 'ACK', 'OK'][index % 3] ?? '',
        priority: PRIORITIES[index % 4] ?? 0,
      });
    }
    ['Clean the separator', 'Check the choke valve'].forEach((description, index) => {
      this.add(NotifSubscribeType.NOTIFSUBSCRIBETYPE_RECOMMENDATIONS, Alarm.high | ACTIVE, index * 90, {
        description,
        source: wells[index]?.name ?? '',
        primaryequipment: wells[index]?.name ?? '',
      });
    });
  }

  /** The alarm word of a point's most important alarm, or of one of its parameters; 0 without one. */
  alarmOf(point: string, parameter?: string): number {
    // Every alarm is one of the point's first value.
    if (parameter && parameter !== 'PV') return 0;
    const words = this.records
      .filter(
        ({ type, fields }) =>
          type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS && fields.source === point,
      )
      .map(({ state }) => state);
    return words.sort((one, other) => (other & 0xff) - (one & 0xff))[0] ?? 0;
  }

  act(cookies: readonly string[], action: NotifActionType): void {
    for (const record of this.records) {
      if (!cookies.includes(record.cookie)) continue;
      if (action === NotifActionType.NOTIFACTIONTYPE_ACK) record.state |= ACKNOWLEDGED;
      if (action === NotifActionType.NOTIFACTIONTYPE_SHELVE) record.state |= SHELVED;
      if (action === NotifActionType.NOTIFACTIONTYPE_UNSHELVE) record.state &= ~SHELVED;
    }
    this.acted.next();
  }

  /** A new alarm on a point's first value. */
  raise(source: string, priority: number): void {
    this.add(NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS, priority | ACTIVE, 0, {
      description: `${source} needs attention`,
      source,
      primaryequipment: source,
      conditionname: 'PVHIGH',
      priority,
    });
    this.acted.next();
  }

  private add(
    type: NotifSubscribeType,
    state: number,
    ageMinutes: number,
    fields: Record<string, FieldValue>,
  ): void {
    const time = new Date(Date.now() - ageMinutes * MINUTE_MS);
    // A page may ask for a field called "constructor".
    const ownFields = Object.assign(Object.create(null), { time, ...fields });
    this.records.push({ cookie: String(this.records.length + 1), type, state, fields: ownFields });
  }

  private changeOldest(): void {
    const alarms = this.records.filter(({ type }) => type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS);
    const oldest = alarms.reduce((one, other) =>
      Number(one.fields.time) <= Number(other.fields.time) ? one : other,
    );
    oldest.state = (oldest.state ^ flags(Alarm.Condition)) & ~ACKNOWLEDGED;
    oldest.fields.time = new Date();
  }
}
