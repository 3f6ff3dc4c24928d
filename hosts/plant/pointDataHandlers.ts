/*
 * Answers requests for point data from the simulated plant, with one reply each. Every handler
 * decodes its request, has the named parameters looked up in the plant and wraps the outcome in a
 * typed message. Where plant.find gives a number instead of a parameter, a write returns that
 * number as its status, and a request for texts treats it as having none.
 */
import { of } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import {
  EnumValuesRequest,
  EnumValuesResponse,
  PointHistoryRequest,
  PointHistoryResponse,
  ReadPointRequest,
  ReadPointResponse,
  WritePointRequest,
  WritePointResponse,
} from '#services/wire/generated/PointData.js';
import { readHistory } from './history.ts';
import type { Plant } from './Plant.ts';
import { readItem } from './pointValues.ts';

/** Reads and writes that are answered once. */
export function pointDataHandlers(plant: Plant): Record<string, Handler> {
  return {
    ReadPointData(payload) {
      const { pointParams } = ReadPointRequest.decode(payload.value);
      const value = pointParams.map((item) => readItem(plant, item));
      return of(ProtoUtils.buildAnyMessage(ReadPointResponse, 'kyv.ReadPointResponse', { value }));
    },

    WritePointData(payload) {
      const { pointParam, rawValue } = WritePointRequest.decode(payload.value);
      const found = plant.find(pointParam?.pointName ?? '', pointParam?.parameterName ?? '');
      // A raw value has a member for each type, of which only the one that was sent is there.
      const [sent] = Object.values(rawValue ?? {});
      // An enumeration arrives as an object, of which the ordinal gets written: { ordinal: 2,
      // text: 'Cascade' } writes 2.
      const value: unknown = typeof sent === 'object' ? rawValue?.enumeration?.ordinal : sent;
      // A failed lookup is already the status to send back, and nothing is written.
      const status = typeof found === 'number' ? found : found.write(value, plant.now());
      return of(ProtoUtils.buildAnyMessage(WritePointResponse, 'kyv.WritePointResponse', { status }));
    },

    GetEnumValues(payload) {
      const { pointParams } = EnumValuesRequest.decode(payload.value);
      const enums = pointParams.map(({ pointName, parameterName }) => {
        const found = plant.find(pointName, parameterName);
        // An unknown parameter still gets an entry, an empty one, so the answers stay in the order
        // of the questions.
        const texts = typeof found === 'number' ? [] : found.texts;
        return { values: texts.map((text, ordinal) => ({ ordinal, text })) };
      });
      return of(ProtoUtils.buildAnyMessage(EnumValuesResponse, 'kyv.EnumValuesResponse', { enums }));
    },

    GetPointHistory(payload) {
      const response = readHistory(plant, PointHistoryRequest.decode(payload.value));
      return of(ProtoUtils.buildAnyMessage(PointHistoryResponse, 'kyv.PointHistoryResponse', response));
    },
  };
}
