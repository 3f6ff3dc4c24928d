import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { ShapeModule } from './ShapeModule.ts';

type ShapeImport = () => Promise<{ default?: ShapeModule }>;

/** By module id. */
export type SystemShapes = Record<string, ShapeImport>;

/** Loads shape modules by their ids: those of the system from its table, others from folders that are added later. */
export class ShapeLoader {
  /** File extension of the modules in added folders. */
  static readonly EXTENSION = '.js';

  private readonly folders = new Map<string, string>();

  constructor(private readonly systemShapes: SystemShapes) {}

  /** Finds the modules whose ids start with the prefix below an address. */
  addFolder(prefix: string, folder: string): void {
    this.folders.set(prefix, folder);
  }

  /** Fails with the kind of the error: "notfound" or "scripterror". */
  async load(moduleId: string): Promise<ShapeModule | undefined> {
    const [prefix = '', ...path] = moduleId.split('/');
    const folder = this.folders.get(prefix);
    const url = `${folder}/${path.join('/')}${ShapeLoader.EXTENSION}`;
    const importShape: ShapeImport | undefined =
      folder == null ? this.systemShapes[moduleId] : () => import(/* @vite-ignore */ url);
    if (!importShape) throw new Error('notfound');
    try {
      return (await importShape()).default;
    } catch (error) {
      PeloriFunctionalLogger.exception(error, `ShapeLoader::load | ${moduleId}`);
      throw new Error('scripterror');
    }
  }
}
