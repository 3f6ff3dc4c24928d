import type { ObservableInput } from 'rxjs';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import type { WritePointDataRequest } from '#pelori/data/EquipmentPluginProxy.ts';
import type { UpdateInfo, ViewDefinitionRecord, WriteResult } from '#pelori/data/ServerDataProxy.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { EnumValueSet } from '#services/wire/generated/PointData.js';

/** Sorts and filters are JSON texts. */
type TableRequest = (
  tableId: string,
  sort: string,
  filter: string,
  offset: number,
  windowSize: number,
) => ObservableInput<{ cursorId: string; updateData: UpdateInfo }>;

/** The operations of a notification service; whatever can be subscribed to will do for an answer. */
type NotificationAnswers = {
  [Operation in keyof NotificationOperations]?: (
    ...request: Parameters<NotificationOperations[Operation]>
  ) => ObservableInput<object>;
};

/** Where the mobile app has its data from. What is left out stays unanswered. */
export interface MobileAnswers {
  /** The view for a context and its options, two JSON texts. */
  getViewDefinition?(
    context: string,
    options: string,
  ): ObservableInput<{ viewId: string; viewDef: ViewDefinitionRecord }>;
  createTableCursor?: TableRequest;
  updateTableCursor?: TableRequest;
  destroyCursor?(cursorId: string): void;
  writePointData?(request: WritePointDataRequest): ObservableInput<WriteResult>;
  getEnumValues?(points: PointReference[]): ObservableInput<EnumValueSet[]>;
  notifications?: NotificationAnswers;
  events?: NotificationAnswers;
  dispose?(): void;
}
