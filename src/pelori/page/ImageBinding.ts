import ko, { type MaybeObservable } from 'knockout';
import { log } from './log.ts';
import { PathUtils } from './PathUtils.ts';
import { StringTable } from './StringTable.ts';
import { ThemeUtil } from './ThemeUtil.ts';

/** Shows a picture by its name: the site's own, if the station finds one, else the theme's. */
export class ImageBinding {
  readonly update = (
    element: HTMLImageElement,
    valueAccessor: () => MaybeObservable<string | null | undefined>,
  ): void => this._setImageSource(ko.unwrap(valueAccessor()), element);

  private _resolveImagePath(filename: string | null | undefined): string | null {
    if (!filename) return null;
    const themePicture = resolveThemePicture(filename);
    // Names come from outside: one must not lead to whatever else the page's server does for an address.
    if (!themePicture.startsWith(resolveThemePicture(''))) return null;
    const stationPath = PathUtils.resolveStationPath(filename);
    return stationPath ? PathUtils.toFileUrl(stationPath) : themePicture;
  }

  private _setImageSource(imageName: string | null | undefined, element: HTMLImageElement): void {
    const path = this._resolveImagePath(imageName);
    if (path) log.debug`ImageBinding::update | ${imageName} -> ${path}`;
    // The browser loads a picture anew even when it is set to the same.
    if (element.getAttribute('src') === (path ?? '')) return;
    element.setAttribute('src', path ?? '');
    element.alt = path ? `${imageName} ${StringTable.translateString('notfound')}` : '';
  }
}

/** The URL of a picture that comes with the application, whether there is one or not. */
export function resolveThemePicture(filename: string): string {
  const file = filename.replace(/[%?#]/g, encodeURIComponent);
  return PathUtils.resolveSorvikJsPath(`pelori/res/${ThemeUtil.getColorThemeName()}/${file}`);
}
