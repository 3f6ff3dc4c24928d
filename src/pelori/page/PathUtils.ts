import { askStation } from '#core/interop/askStation.ts';

export class PathUtils {
  /** Gives the URL of a path in the script tree; whoever moves the scripts' base replaces it. */
  static toScriptUrl = (path: string): string => new URL(path, document.baseURI).href;

  /** The full path of a file on the station's search paths; empty or null when there is none. */
  static findFile(relativePath: string): string | null {
    return askStation('FindFile', (station) => station.findFile(relativePath), null);
  }

  static resolveStationPath(relativePath: string, pathSeparator = '/'): string | null {
    const path = PathUtils.findFile(relativePath.replaceAll('/', '\\'));
    return path ? path.split('\\').join(pathSeparator) : null;
  }

  /** The station names its files and folders as the operating system does; a URL stays as it is. */
  static toFileUrl(path: string): string {
    const isShare = path.startsWith('//');
    if (!isShare && !/^[a-z]:/i.test(path)) return path;
    return (
      (isShare ? 'file:' : 'file:///') +
      encodeURI(path).replace(/[?#']/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`)
    );
  }

  /** The URL of a file in the script tree. */
  static resolveSorvikJsPath(relativePath: string, pathSeparator = '/'): string {
    const url = PathUtils.toScriptUrl(relativePath.replaceAll('\\', '/'));
    return url.split(/[\\/]/).join(pathSeparator);
  }
}
