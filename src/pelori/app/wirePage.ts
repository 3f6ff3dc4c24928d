import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { PathUtils } from '#pelori/page/PathUtils.ts';
import { ThemeUtil } from '#pelori/page/ThemeUtil.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';

/**
 * Tells the application where its files lie and which shapes come with it, and the page which colours to wear.
 * @param startScript the address of the page's start script, two folders below the application's
 */
export function wirePage(startScript: string): void {
  PathUtils.toScriptUrl = (path) => new URL(`../../${path}`, startScript).href;
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.documentElement.dataset.theme = ThemeUtil.getColorThemeName();
}
