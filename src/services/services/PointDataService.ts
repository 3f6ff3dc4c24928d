/*
 * Turns calls about plant points into bus requests and decodes the replies into the values callers
 * use. Reads, history and enumeration texts share one path: the points are cut down to their
 * names, sendRequest packs the message for its topic, and the reply is decoded as it passes
 * through the stream. A write first converts its value to the raw member for its type, and only a
 * successful conversion leads to a request. The service keeps no state of its own between calls.
 */
import { map, type Observable, of } from 'rxjs';
import type { PointReference } from '#services/entities/PointReference.ts';
import { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { log } from '#services/utils/log.ts';
import {
  AssetModel,
  type EnumValueSet,
  EnumValuesRequest,
  EnumValuesResponse,
  ErrorState,
  type HistorySampleMode,
  PointHistoryRequest,
  PointHistoryResponse,
  type PointRawValue,
  type PointValueType,
  ReadPointRequest,
  ReadPointResponse,
  WritePointRequest,
  WritePointResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';
import { toRawValue } from './toRawValue.ts';

/** Reads and writes the plant's points. A request leaves when its stream is subscribed. */
export class PointDataService extends ServiceBase {
  /**
   * The request has no fields, so an Empty message of zero bytes is packed by hand and sent
   * straight to the bus, with `false` because one reply ends the stream.
   */
  getAssetModel(): Observable<AssetModel> {
    log.info`PointDataService::getAssetModel`;
    return this.lumeo
      .send(
        'PointData::GetAssetModel::Empty',
        AnyUtils.packAny('google.protobuf.Empty', new Uint8Array()),
        false,
      )
      .pipe(map((reply) => AssetModel.decode(reply.value)));
  }

  /** Yields one set of texts for each parameter. */
  getEnumValues(points: PointReference[]): Observable<EnumValueSet[]> {
    log.info`PointDataService::getEnumValues | no. params: ${points.length}`;
    return sendRequest(this.lumeo, 'PointData::GetEnumValues::EnumValuesRequest', EnumValuesRequest, {
      pointParams: this.createPointParameterList(points),
    }).pipe(map((reply) => EnumValuesResponse.decode(reply.value).enums));
  }

  /**
   * @param endDatetime seconds since 1970
   * @param interval milliseconds
   */
  getPointHistory(
    endDatetime: number,
    sampleSize: number,
    interval: number,
    sampleMode: HistorySampleMode,
    points: PointReference[],
  ): Observable<PointHistoryResponse> {
    log.info`PointDataService::getPointHistory | end: ${endDatetime} | numSamples: ${sampleSize}| interval: ${interval} | no. params: ${points.length}`;
    return sendRequest(this.lumeo, 'PointData::GetPointHistory::PointHistoryRequest', PointHistoryRequest, {
      endDatetime,
      sampleSize,
      interval,
      sampleMode,
      pointParams: this.createPointParameterList(points),
    }).pipe(map((reply) => PointHistoryResponse.decode(reply.value)));
  }

  /**
   * Every entry of the reply becomes a ProcessedPointValue in the order the server gave. A point
   * that could not be read still has its entry, with a status and a null value.
   */
  readPointData(points: PointReference[]): Observable<ProcessedPointValue[]> {
    log.info`PointDataService::readPointData | Reading point data | no. points: ${points.length}`;
    return sendRequest(this.lumeo, 'PointData::ReadPointData::ReadPointRequest', ReadPointRequest, {
      pointParams: this.createPointParameterList(points),
    }).pipe(map((reply) => ReadPointResponse.decode(reply.value).value.map(ProcessedPointValue.from)));
  }

  /** A value that its type can't hold is answered with `DATA_NOT_CONVERTIBLE` and not sent. */
  writePointData(
    { pointName, parameterName }: PointReference,
    value: unknown,
    writeType: PointValueType | null | undefined,
    _controlConfirm?: unknown,
  ): Observable<Pick<WritePointResponse, 'status'>> {
    // Conversion happens at the call, not at the subscription, so a refusal is logged even if
    // nobody subscribes.
    const rawValue = this.convertValueToRawPointValue(value, writeType);
    // The refusal travels as an ordinary reply, not as a stream error, so callers have to look at
    // the status. `of` emits it during subscribe and completes.
    if (!rawValue || writeType == null) return of({ status: ErrorState.DATA_NOT_CONVERTIBLE });
    log.info`PointDataService::writePointData`;
    return sendRequest(this.lumeo, 'PointData::WritePointData::WritePointRequest', WritePointRequest, {
      pointParam: { pointName, parameterName },
      rawValue,
      writeType,
    }).pipe(map((reply) => WritePointResponse.decode(reply.value)));
  }

  /**
   * Builds new objects with just the two names, so other members of a caller's reference stay out
   * of the request. Order and duplicates are kept.
   */
  createPointParameterList(points: PointReference[]): PointReference[] {
    return points.map(({ pointName, parameterName }) => ({ pointName, parameterName }));
  }

  /**
   * Returns a raw value with the member that the type calls for, or null after logging why not.
   * For example, 12.5 as DT_CHAR gives { text: '12.5' }, while '2147483648' as DT_INT4 gives null,
   * being one more than 32 bits hold.
   */
  convertValueToRawPointValue(
    value: unknown,
    type: PointValueType | null | undefined,
  ): Fields<PointRawValue> | null {
    const place = 'PointDataService::convertValueToRawPointValue';
    // Catches undefined as well as null, but lets 0, false and empty text through, which can be
    // valid values.
    if (value == null) {
      log.error`${place} | null value with type ${type} can not be converted`;
      return null;
    }
    const conversion = toRawValue(value, type);
    // A conversion holds either `refusal`, the words that end the log line, or `raw`; this check
    // tells them apart.
    if ('refusal' in conversion) {
      log.error`${place} | value ${toJson(value)} with type ${type} ${conversion.refusal}`;
      return null;
    }
    log.debug`${place} | ${toJson(value)} with type ${type} converted to ${toJson(conversion.raw)}`;
    return conversion.raw;
  }
}

/**
 * JSON.stringify throws on a bigint, which callers may pass for 64-bit points, so it is written as
 * plain digits.
 */
function toJson(value: unknown): string {
  return typeof value === 'bigint' ? String(value) : JSON.stringify(value);
}
