import type { ShapeModule } from '#pelori/elements/ShapeModule.ts';

const modules = import.meta.glob<{ default: ShapeModule }>('./*/main.{ts,js}');

/** The shapes that come with the application, by module id; each is loaded when a display first needs it. */
export const systemShapes = Object.fromEntries(
  Object.entries(modules).map(([file, load]) => [
    `pelori/shapes${file.slice(1, -'.ts'.length).toLowerCase()}`,
    load,
  ]),
);
