import { tellOfFailedWrite, withdrawFailedWrite } from '#pelori/notices/failedWrites.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import { type EnumValueSet, EnumValuesResponse } from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { equipmentPlugin } from './EquipmentPlugin.ts';
import { EquipmentPluginEventManagerService } from './EquipmentPluginEventManagerService.ts';
import { EquipmentPluginNotificationService } from './EquipmentPluginNotificationService.ts';
import { EquipmentPluginSubscriptionService } from './EquipmentPluginSubscriptionService.ts';
import {
  type Completion,
  jsonOf,
  type RequestRecord,
  ServerDataProxy,
  type WriteResult,
} from './ServerDataProxy.ts';

export interface WritePointDataRequest {
  point: string;
  param: string;
  /** JSON has no text for the numbers that the flags name; they travel as null. */
  value: { data: unknown; isNan: boolean; isInf: boolean; isNInf: boolean };
  valueType: string;
  displayName?: string | null;
  displayValue?: string | null;
  displayUnits?: string | null;
  /** The bus topic on which the app publishes the result. */
  completionHandler: string;
}

export interface PointDataResponseMessage {
  relayId: number;
  response?: Fields<EnumValuesResponse>;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [reply: `${typeof Constants.TOPIC_PREFIX_WRITE_POINTDATA}${string}`]: WriteResult;
    [Constants.TOPIC_POINT_DATA_RESPONSE]: PointDataResponseMessage;
  }
}

/**
 * The server's data through the mobile app. View definitions and the rows of tables reach the page as messages that
 * the app publishes, so the operations that ask for them complete nothing.
 */
export class EquipmentPluginProxy extends ServerDataProxy {
  private static instance: EquipmentPluginProxy | undefined;
  private static readonly writeNumbers = new NumberedSequence();
  private static readonly relayIds = new NumberedSequence();

  override readonly publishesUpdates = true;
  readonly notificationService = new EquipmentPluginNotificationService();
  readonly eventManagerService = new EquipmentPluginEventManagerService();
  readonly subscriptionService = new EquipmentPluginSubscriptionService();
  private writeCount = 0;
  /** For each parameter, which of all writes was the last to be answered. */
  private readonly answeredWrites = new Map<string, number>();

  static proxy(): EquipmentPluginProxy {
    EquipmentPluginProxy.instance ??= new EquipmentPluginProxy();
    return EquipmentPluginProxy.instance;
  }

  override isLoaded(): boolean {
    return true;
  }

  override createTableCursor(
    tableId: string,
    sort: RequestRecord,
    filter: RequestRecord,
    offset: number,
    windowSize: number,
  ): void {
    equipmentPlugin().createTableCursor(tableId, jsonOf(sort), jsonOf(filter), offset, windowSize);
  }

  override updateTableCursor(
    tableId: string,
    sort: RequestRecord,
    filter: RequestRecord,
    offset: number,
    windowSize: number,
  ): void {
    equipmentPlugin().updateTableCursor(tableId, jsonOf(sort), jsonOf(filter), offset, windowSize);
  }

  override destroyCursor(cursorId: string): void {
    equipmentPlugin().destroyCursor(cursorId);
  }

  override writePointData(
    point: string,
    param: string,
    value: unknown,
    valueType: string,
    displayName?: string | null,
    displayValue?: string | null,
    displayUnits?: string | null,
    onCompleteCb?: Completion<[result: WriteResult]>,
  ): void {
    const writeNumber = EquipmentPluginProxy.writeNumbers.getNext();
    const completionHandler = `${Constants.TOPIC_PREFIX_WRITE_POINTDATA}${writeNumber}` as const;
    const request: WritePointDataRequest = {
      point,
      param,
      value: {
        data: value,
        isNan: Number.isNaN(value),
        isInf: value === Number.POSITIVE_INFINITY,
        isNInf: value === Number.NEGATIVE_INFINITY,
      },
      valueType,
      displayName,
      displayValue,
      displayUnits,
      completionHandler,
    };
    const reference = `${point}.${param}`;
    const order = ++this.writeCount;
    withdrawFailedWrite(point, param);
    // However long the operator takes for the app's confirmation.
    const reply = bus.subscribe(completionHandler, (result) => {
      reply.dispose();
      bus.clear(completionHandler);
      // The notice is about the value that was entered last, and answers overtake each other.
      if (order > (this.answeredWrites.get(reference) ?? 0)) {
        this.answeredWrites.set(reference, order);
        if (result?.status)
          tellOfFailedWrite(point, param, displayName, displayValue || value, result.status);
        else withdrawFailedWrite(point, param);
      }
      onCompleteCb?.(result);
    });
    equipmentPlugin().writePointData(JSON.stringify(request));
  }

  override getEnumValues(
    pointParams: PointReference[],
    onCompleteCb?: Completion<[enums?: EnumValueSet[] | null]>,
  ): void {
    const relayId = EquipmentPluginProxy.relayIds.getNext();
    equipmentPlugin().getEnumValues(JSON.stringify({ relayId, pointParams }));
    const replies = bus.subscribe(Constants.TOPIC_POINT_DATA_RESPONSE, (message) => {
      if (message.relayId !== relayId) return;
      replies.dispose();
      onCompleteCb?.(message.response && readEnums(message.response));
    });
  }

  override setInputKeyboard(keyboardType: number): void {
    equipmentPlugin().setInputKeyboard(keyboardType);
  }

  override alert(message: string, onCompleteCb?: Completion): void {
    equipmentPlugin().alert(message, onCompleteCb);
  }

  override confirm(message: string, onCompleteCb?: Completion<[isConfirmed: boolean]>): void {
    equipmentPlugin().confirm(message, onCompleteCb);
  }

  override prompt(message: string, onCompleteCb?: Completion<[isConfirmed: boolean, text: string]>): void {
    equipmentPlugin().prompt(message, onCompleteCb);
  }
}

/** Through the bytes of the wire, where a record gets the fields that it lacks. */
function readEnums(response: Fields<EnumValuesResponse>): EnumValueSet[] | null {
  try {
    return EnumValuesResponse.decode(EnumValuesResponse.encode(response)).enums;
  } catch (error) {
    log.error`EquipmentPluginProxy::getEnumValues | The texts can't be read: ${error}`;
    return null;
  }
}
