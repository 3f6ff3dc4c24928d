import { byModuleId, type Shape } from './byModuleId.ts';

/** The shapes that come with the application; each is loaded when a display first needs it. */
export const systemShapes = byModuleId(import.meta.glob<Shape>('./*/main.{ts,js}'));
