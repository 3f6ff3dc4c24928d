import { byModuleId, type Shape } from './byModuleId.ts';

/** The shapes of the page in a mobile app, which is one file. An app serves no histories, so there are no trends. */
export const mobileShapes = byModuleId(
  import.meta.glob<Shape>(['./*/main.{ts,js}', '!./limittrend/main.ts']),
);
