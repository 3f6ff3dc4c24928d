import type { ShapeModule } from '#pelori/elements/ShapeModule.ts';

export interface Shape {
  default: ShapeModule;
}

type Shapes = Record<string, () => Promise<Shape>>;

/** Shapes by the ids under which displays ask for them, from the files in which they are. */
export function byModuleId(files: Shapes): Shapes {
  return Object.fromEntries(
    Object.entries(files).map(([file, load]) => [
      `pelori/shapes${file.slice(1, -'.ts'.length).toLowerCase()}`,
      load,
    ]),
  );
}
