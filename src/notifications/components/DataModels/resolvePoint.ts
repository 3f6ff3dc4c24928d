import type { PointReference } from '#services/entities/PointReference.ts';
import type { NotificationFieldValue } from './NotificationDataModel.ts';

/** The parameter's own name may have dots. */
const PATH = /^(.*?)\.(.+)$/s;
const PLACEHOLDER = /\{([^{}]+)\}/g;

/** The point that a path such as "{source}.PV" leads to; none while a field that it needs is empty. */
export function resolvePoint(
  path: string,
  fieldValue: (field: string) => NotificationFieldValue | undefined,
): PointReference | null {
  const [, point, parameter] = PATH.exec(path) ?? [];
  if (point === undefined || parameter === undefined) return null;
  let isComplete = true;
  const fillIn = (part: string) =>
    part.replace(PLACEHOLDER, (_placeholder, field: string) => {
      const value = fieldValue(field);
      // No point is called 0 or false: the server means that there is none.
      if (!value) isComplete = false;
      return value instanceof Date ? value.toISOString() : String(value);
    });
  const reference = { pointName: fillIn(point), parameterName: fillIn(parameter) };
  return isComplete ? reference : null;
}
