/*
 * Holds one notification and keeps it current: fields arrive by index, are turned into plain
 * values by their wire type and are stored under lower-case names. After every update the
 * configured point paths are resolved against those fields, and the points found are handed to a
 * `PointDataAccessor`. Its values come back through `pointParamUpdate`, which stores them and
 * tells the owner. The owner is expected to call `initialise` once after construction and `update`
 * for each later answer.
 */
import { exactNumber } from '#notifications/components/exactNumber.ts';
import { PointDataAccessor } from '#notifications/components/PointDataAccessor.ts';
import type { PointDataItem } from '#notifications/interfaces/definitions.ts';
import { type ErrorType, FieldName } from '#notifications/interfaces/IConstants.ts';
import type { PointParamValue } from '#notifications/interfaces/PointParamValue.ts';
import { SubscriptionStatus } from '#notifications/interfaces/SubscriptionStatus.ts';
import type { PointValueOperations } from '#notifications/interfaces/services.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import {
  type Field,
  type Notif,
  type NotifFieldValue,
  NotifFieldValueType,
} from '#services/wire/generated/Notification.js';
import { resolvePoint } from './resolvePoint.ts';

export type NotificationFieldValue = string | number | boolean | Date;

const MS_IN_SEC = 1000;
/**
 * Turns nanoseconds into milliseconds: 1,500,000 ns give 1.5 ms, of which `Date` keeps 1.
 */
const MS_IN_NSEC = 1e-6;

/** Where a field's value is, by its type. */
const VALUES: Readonly<Record<number, (value: NotifFieldValue) => NotificationFieldValue | null>> = {
  [NotifFieldValueType.NOTIFVALUETYPE_TEXT]: ({ text }) => text,
  [NotifFieldValueType.NOTIFVALUETYPE_INT4]: ({ int4 }) => int4,
  // 64-bit integers arrive as text. `-5` becomes a number, but 9007199254740993 lies beyond what a
  // number holds exactly and stays text.
  [NotifFieldValueType.NOTIFVALUETYPE_INT8]: ({ int8 }) => exactNumber(int8),
  [NotifFieldValueType.NOTIFVALUETYPE_DBLE]: ({ dbl }) => dbl,
  // A missing time passes through as null, which `fieldValue` then turns into an empty text.
  [NotifFieldValueType.NOTIFVALUETYPE_TIME]: ({ time }) =>
    time && new Date(Number(time.seconds) * MS_IN_SEC + time.nanos * MS_IN_NSEC),
  [NotifFieldValueType.NOTIFVALUETYPE_UINT4]: ({ uint4 }) => uint4,
  [NotifFieldValueType.NOTIFVALUETYPE_UINT8]: ({ uint8 }) => exactNumber(uint8),
  [NotifFieldValueType.NOTIFVALUETYPE_BOOL]: ({ boolean }) => boolean,
};

/** One notification of the page: its alarm word, its fields by name, and live values of points that it names. */
export class NotificationDataModel {
  /** Place on the page, from 0. */
  position: number | undefined;
  /** The alarm word. */
  state = 0;
  /**
   * Keys are in lower case, as are those of `fieldLabels` and `points`; the getters lower the key
   * they are given to match.
   */
  private readonly fields = new Map<string, NotificationFieldValue>();
  private fieldLabels: ReadonlyMap<string, string> = new Map();
  private readonly pointDataAccessor: PointDataAccessor;
  private points = new Map<string, PointReference>();
  /**
   * The latest values as received, in no relation to the order of `points`; they are matched by
   * point and parameter name.
   */
  private pointValues: PointParamValue[] = [];

  constructor(
    pointDataService: PointValueOperations,
    private _pointData: PointDataItem[],
    readonly cookie: string,
    private readonly pointDataCallback: (notification: NotificationDataModel) => void,
    connectionErrorCallback: (errorType: ErrorType) => void,
  ) {
    this.pointDataAccessor = new PointDataAccessor(
      pointDataService,
      (values) => this.pointParamUpdate(values),
      connectionErrorCallback,
    );
  }

  /**
   * Other paths can lead to other points, so the subscription is brought in line at once.
   */
  set pointData(pointData: PointDataItem[]) {
    this._pointData = pointData;
    this.updatePointDataSubscription();
  }

  initialise(
    fieldLabels: ReadonlyMap<string, string>,
    notification: Notif,
    fieldNames: string[],
    position: number,
  ): void {
    this.fieldLabels = fieldLabels;
    this.update(notification, fieldNames, position);
  }

  /** A field that the server leaves out keeps its value. */
  update(notification: Notif, fieldNames: string[], position?: number): void {
    // Without a position the old one stays. Position 0 is a real place, which `??` keeps and `||`
    // would not.
    this.position = position ?? this.position;
    this.state = notification.state;
    notification.fields.forEach((field, index) => {
      // A field's name is found by its index alone. One beyond the end of `fieldNames` has no name
      // and is skipped.
      const name = fieldNames[index]?.toLowerCase();
      if (name === undefined) return;
      // The time field becomes a `Date` whatever type it was sent as, so readers needn't check.
      this.fields.set(name, name === FieldName.Time ? this.timeFieldValue(field) : this.fieldValue(field));
    });
    // Has to follow the fields, since the point paths are resolved from their new values.
    this.updatePointDataSubscription();
  }

  /** Subscribes the points that the fields lead to, if they are others than before. */
  updatePointDataSubscription(): void {
    const points = this.convertPointData();
    // A subscription is created only when there is something to subscribe. All else goes through
    // the modification, including an empty list when the fields no longer lead to a point.
    if (points.length && this.pointDataAccessor.subscriptionStatus === SubscriptionStatus.Inactive) {
      this.pointDataAccessor.createPointDataSubscription(points);
    } else {
      this.pointDataAccessor.modifyPointDataSubscription(points);
    }
  }

  /**
   * Replaces the earlier values as a whole, then tells the owner with this notification as the
   * argument.
   */
  pointParamUpdate(values: PointParamValue[]): void {
    this.pointValues = values;
    this.pointDataCallback(this);
  }

  /** The points that can be told by now. */
  convertPointData(): PointReference[] {
    // Built afresh, so that a name whose path no longer resolves doesn't keep its old point. If
    // two names differ only in case, the later one wins.
    this.points = new Map();
    for (const { name, path } of this._pointData) {
      const point = resolvePoint(path, (field) => this.getFieldValue(field));
      if (point) this.points.set(name.toLowerCase(), point);
    }
    return [...this.points.values()];
  }

  /** A time that is none reads as 1970. */
  timeFieldValue(field: Field): Date {
    const value = this.fieldValue(field);
    if (value instanceof Date) return value;
    // A 32-bit integer is read as seconds: 86400 becomes 2 January 1970. Other types give the
    // epoch itself.
    return new Date(
      field.valueType === NotifFieldValueType.NOTIFVALUETYPE_INT4 ? Number(value) * MS_IN_SEC : 0,
    );
  }

  fieldValue({ valueType, value }: Field): NotificationFieldValue {
    // Missing values and unknown types become an empty text. `??` lets 0 and false through, which
    // are proper values.
    return (value && VALUES[valueType]?.(value)) ?? '';
  }

  getFieldValue(key: string): NotificationFieldValue | undefined {
    return this.fields.get(key.toLowerCase());
  }

  getFieldLabel(key: string): string | undefined {
    return this.fieldLabels.get(key.toLowerCase());
  }

  /**
   * Null both for a name that leads to no point and for a point whose value hasn't come yet.
   */
  getPointParameterValue(key: string): PointParamValue | null {
    const point = this.points.get(key.toLowerCase());
    const value = this.pointValues.find(
      ({ pointName, paramName }) => pointName === point?.pointName && paramName === point.parameterName,
    );
    return value ?? null;
  }

  disconnect(): void {
    this.pointDataAccessor.disconnect();
  }

  dispose(): void {
    this.pointDataAccessor.dispose();
  }
}
