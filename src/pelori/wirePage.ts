import { ShapeRegistry } from './ShapeRegistry.ts';
import { ShapeLoader } from './shapes/ShapeLoader.ts';
import { systemShapes } from './shapes/systemShapes.ts';
import { PathUtils } from './util/PathUtils.ts';
import { ThemeUtil } from './util/ThemeUtil.ts';

/**
 * Tells the application where its files lie and which shapes come with it, and the page which colours to wear.
 * @param startScript the address of the page's start script, two folders below the application's
 */
export function wirePage(startScript: string): void {
  PathUtils.toScriptUrl = (path) => new URL(`../../${path}`, startScript).href;
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.documentElement.dataset.theme = ThemeUtil.getColorThemeName();
}
