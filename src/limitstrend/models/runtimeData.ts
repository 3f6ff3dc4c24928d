import { LogGroups } from '#trend/models/LogGroups.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { RuntimeFlagsEnum } from './LimitsTrendConstants.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import { SafeArrayUtils } from './SafeArrayUtils.ts';
import { TraceSamples } from './TraceSamples.ts';

/** A number; null where the server marks the value as bad; absent where it is no finite number. */
export type RuntimeValue = number | null | undefined;

/** Samples of several traces at the same times, as the trend data object delivers them. */
export interface RuntimeDataPacket {
  /** `RuntimeFlagsEnum` */
  flags: number;
  /** Ids of the traces. */
  traces: readonly number[];
  /** In milliseconds, newest first. */
  dates: readonly number[];
  /** Minutes by which each date is ahead of UTC. */
  biases: readonly number[];
  /** All values of the first trace, newest first, then those of the next. */
  values: readonly RuntimeValue[];
  /** Alarm words, in the order of the values. */
  alarms: readonly (number | null)[] | null;
  mostImportantAlarms: readonly (number | null)[] | null;
}

const { ContainsAlarmInformation, CurrentValueUpdate, RealTimeUpdate, ResetTraceData } = RuntimeFlagsEnum;
const CURRENT_WITH_ALARMS = CurrentValueUpdate | ContainsAlarmInformation;

type Problem = readonly [level: 'warn' | 'error', text: string];

/**
 * Reads the trend data object's form of a packet: flags, trace ids, and lists of dates with their biases, of values and
 * perhaps of alarm words. Each level is a host array or a plain one. Logs what is wrong with it and then gives null.
 */
export function decodeRuntimeData(data: unknown, logger: LimitsTrendLogger): RuntimeDataPacket | null {
  const toList = <Item>(value: unknown) => SafeArrayUtils.safeArrayToJsArray(value) as readonly Item[] | null;

  const parts = toList(data);
  if (parts?.length !== 3) {
    return refuse(logger, 'error', 'LimitsTrendDataObjectHelper::dataValue .. received invalid data');
  }
  const flags = parts[0] as number;
  const traces = toList<number>(parts[1]);
  const lists = toList(parts[2]);
  if (!traces?.length || !lists || lists.length < 2) {
    return refuse(
      logger,
      'error',
      'LimitsTrendDataObjectHelper::dataValue .. received invalid traces or dates/values data',
    );
  }
  const datesAndBiases = toList<number>(lists[0]);
  const values = toList<RuntimeValue>(lists[1]);
  const hasAlarms = hasFlags(flags, CURRENT_WITH_ALARMS) && lists.length === 4;
  if (hasFlags(flags, CURRENT_WITH_ALARMS) && !hasAlarms) {
    refuse(
      logger,
      'error',
      'LimitsTrendDataObjectHelper::dataValue .. should contain alarm information but no alarm values provided',
    );
  }
  if (!datesAndBiases?.length || !values?.length) {
    return refuse(
      logger,
      'warn',
      'LimitsTrendDataCache::setData .. dateAndBiasesArray or values are null or empty. Ignoring',
    );
  }
  if (datesAndBiases.length < 2) {
    return refuse(
      logger,
      'warn',
      'LimitsTrendDataCache::setData .. dateAndBiasesArray array length < 2. Ignoring',
    );
  }
  const count = Math.floor(datesAndBiases.length / 2);
  return {
    flags,
    traces,
    dates: datesAndBiases.slice(0, count),
    biases: datesAndBiases.slice(count),
    values,
    alarms: hasAlarms ? toList(lists[2]) : null,
    mostImportantAlarms: hasAlarms ? toList(lists[3]) : null,
  };
}

/**
 * The packet as it can be stored, without alarm words that are not there for every value. Logs what is wrong with any
 * other and then gives null.
 */
export function checkPacket(
  packet: RuntimeDataPacket | null | undefined,
  logger: LimitsTrendLogger,
): RuntimeDataPacket | null {
  const prefix = 'LimitsTrendDataCache::setData ..';
  if (!packet) return refuse(logger, 'warn', `${prefix} null data.`);
  const problem = findProblem(packet, logger);
  if (problem) return refuse(logger, problem[0], `${prefix} ${problem[1]}`);

  const { flags, values, alarms, mostImportantAlarms } = packet;
  const isComplete = alarms?.length === values.length && mostImportantAlarms?.length === values.length;
  if (isComplete || !hasFlags(flags, CURRENT_WITH_ALARMS)) return packet;
  trendLog(logger).error`${prefix} Received invalid alarm data.`;
  return { ...packet, alarms: null, mostImportantAlarms: null };
}

/** The samples of each trace of a packet, with its id. */
export function* packSamples(packet: RuntimeDataPacket): Generator<[traceId: number, samples: TraceSamples]> {
  const { traces, dates, values, alarms, mostImportantAlarms } = packet;
  const times = Float64Array.from(dates, (_date, index) => timestampAt(packet, index));
  // Nearly always this only reverses them; but a sample out of order would hide others from every search.
  const order = [...times.keys()]
    .filter((index) => Number.isFinite(times[index]))
    .sort((a, b) => (times[a] as number) - (times[b] as number) || b - a)
    .filter((index, position, sorted) => times[index] !== times[sorted[position + 1] ?? -1]);
  const hasAlarms = alarms != null && mostImportantAlarms != null;
  for (const [position, id] of traces.entries()) {
    const samples = new TraceSamples(order.length);
    for (const index of order) {
      const entry = position * dates.length + index;
      const value = values[entry];
      samples.push(
        times[index] as number,
        value === null || Number.isFinite(value) ? (value as number | null) : Number.NaN,
        hasAlarms ? alarms[entry] : null,
        hasAlarms ? mostImportantAlarms[entry] : null,
      );
    }
    yield [id, samples];
  }
}

/** The date is cut to whole seconds; the bias, in minutes, is how far it is ahead of UTC. */
export function serverDateToTimestamp(date: number, bias: number): number {
  return (Math.floor(date / 1000) - bias * 60) * 1000;
}

export function hasFlags(flags: number, mask: number): boolean {
  return (flags & mask) === mask;
}

/** What a packet holds, line by line, for the log. */
export function describePacket(packet: RuntimeDataPacket, logger: LimitsTrendLogger): string[] {
  const { flags, traces, dates, biases, values, alarms, mostImportantAlarms } = packet;
  const isoText = (index: number) => {
    const time = timestampAt(packet, index);
    return Number.isFinite(time) ? new Date(time).toISOString() : String(time);
  };
  const lines = [
    `flags=${logger.flagsToString(flags, RuntimeFlagsEnum)}, dateRange=[${isoText(dates.length - 1)},${isoText(0)}], samples=${dates.length}, traces=${traces}`,
    `dates=${dates}`,
    `biases=${biases}`,
  ];
  const lists = { values, alarms, mostImportantAlarms };
  for (const [position, id] of traces.entries()) {
    for (const [name, list] of Object.entries(lists)) {
      const own = list?.slice(position * dates.length, (position + 1) * dates.length);
      if (own) lines.push(`traceId=${id}, ${name}=${valuesToString(own)}`);
    }
  }
  return lines;
}

function valuesToString(values: readonly RuntimeValue[]): string {
  return values.map((value) => (value === null || Number.isFinite(value) ? String(value) : 'NaN')).join(',');
}

export function timestampAt({ dates, biases }: RuntimeDataPacket, index: number): number {
  return serverDateToTimestamp(dates[index] as number, biases[index] as number);
}

function findProblem(packet: RuntimeDataPacket, logger: LimitsTrendLogger): Problem | null {
  const { flags, traces, dates, biases, values } = packet;
  if (!traces?.length) return ['warn', 'traces are null or empty. Ignoring'];
  if (!dates?.length || !biases?.length) return ['warn', 'dates or biases are null or empty. Ignoring'];
  if (dates.length !== biases.length) return ['warn', 'dates and biases have different length. Ignoring'];
  if (!values?.length) return ['warn', 'values are null or empty. Ignoring'];
  if (values.length !== dates.length * traces.length) return ['error', 'received corrupted data. Ignoring'];
  if (timestampAt(packet, 0) < timestampAt(packet, dates.length - 1)) {
    return ['error', 'received data in wrong order. Ignoring'];
  }
  if (hasFlags(flags, CurrentValueUpdate) && dates.length !== 1) {
    return ['error', 'Current values must have only one sample per plot.'];
  }
  if (flags === ResetTraceData || flags === (ResetTraceData | RealTimeUpdate)) {
    const names = logger.flagsToString(flags, RuntimeFlagsEnum);
    return ['error', `Received data with unsupported flags: ${names}`];
  }
  return null;
}

function refuse(logger: LimitsTrendLogger, level: 'warn' | 'error', text: string): null {
  logger[level](LogGroups.Trend, text);
  return null;
}
