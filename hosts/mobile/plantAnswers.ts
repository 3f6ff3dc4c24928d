import { map } from 'rxjs';
import type { WritePointDataRequest } from '#pelori/data/EquipmentPluginProxy.ts';
import { EventManagerService } from '#services/services/EventManagerService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';
import type { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import { PointValueType } from '#services/wire/generated/PointData.js';
import type { MobileAnswers } from './MobileAnswers.ts';

const VALUE_TYPES: Readonly<Record<string, PointValueType>> = {
  string: PointValueType.DT_CHAR,
  int2: PointValueType.DT_INT2,
  int4: PointValueType.DT_INT4,
  int8: PointValueType.DT_INT8,
  real4: PointValueType.DT_REAL,
  real8: PointValueType.DT_DBLE,
  enumerated: PointValueType.DT_ENUM,
};

/** Makes the app a client of a control system, with the same services that a browser's page uses. */
export function plantAnswers(plant: MessageBus): MobileAnswers {
  const views = new ViewDefinitionService(plant);
  const tables = new TableCursorService(plant);
  const points = new PointDataService(plant);
  const toMessage = map(({ cursorId, updateInfo }: CursorUpdate) => ({
    cursorId,
    updateData: JSON.parse(updateInfo),
  }));
  return {
    getViewDefinition: (context, options) =>
      views
        .getViewDefinition(context, options)
        .pipe(map(({ id, def }) => ({ viewId: id, viewDef: JSON.parse(def) }))),
    createTableCursor: (...request) => tables.createTableCursor(...request).pipe(toMessage),
    updateTableCursor: (...request) => tables.updateTableCursor(...request).pipe(toMessage),
    destroyCursor: (cursorId) => void tables.destroyCursor(cursorId).subscribe(),
    writePointData: ({ point, param, value, valueType }) =>
      points.writePointData(
        { pointName: point, parameterName: param },
        numberOf(value),
        VALUE_TYPES[valueType],
      ),
    getEnumValues: (parameters) => points.getEnumValues(parameters),
    notifications: new NotificationService(plant),
    events: new EventManagerService(plant),
    dispose() {
      tables.dispose();
      views.dispose();
    },
  };
}

function numberOf({ data, isNan, isInf, isNInf }: WritePointDataRequest['value']): unknown {
  if (isNan) return Number.NaN;
  if (isInf) return Number.POSITIVE_INFINITY;
  return isNInf ? Number.NEGATIVE_INFINITY : data;
}
