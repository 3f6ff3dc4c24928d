import { provideGridClasses } from '#pelori/content/gridClasses.ts';
import { ShapeLoader, type SystemShapes } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PathUtils } from '#pelori/page/PathUtils.ts';
import { ThemeUtil } from '#pelori/page/ThemeUtil.ts';

/**
 * Comes before the page's application: tells it what its host wants, where its files lie and which shapes come with it,
 * and the page which colours to wear and how wide its blocks are.
 * @param startScript the address of the page's start script
 * @param toRoot leads from there to the application's folder
 */
export function wirePage(startScript: string, shapes: SystemShapes, toRoot = '../../'): void {
  EquipmentAppOptions.loadPluginOptions();
  const statement = document.querySelector<HTMLLinkElement>('link[rel="privacy-policy"]');
  if (statement) Constants.URL_PRIVACY_STATEMENT = statement.href;
  PathUtils.toScriptUrl = (path) => new URL(toRoot + path, startScript).href;
  ShapeRegistry.loader = new ShapeLoader(shapes);
  document.documentElement.dataset.theme = ThemeUtil.getColorThemeName();
  provideGridClasses();
}
