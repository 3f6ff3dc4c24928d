import { SorvikUtils } from '#core/utils/SorvikUtils.ts';

/** No page of this repository uses it. */
export class EnvironmentUtils {
  static readonly DEVICE_MOBILE = 'mobile';
  static readonly DEVICE_DESKTOP = 'desktop';
  static readonly DEVICE_TABLET = 'tablet';
  static readonly HOST_STATION = 'station';
  static readonly HOST_APP = 'app';
  static readonly HOST_BROWSER = 'browser';
  static readonly ORIENTATION_PORTRAIT = 'portrait';
  static readonly ORIENTATION_LANDSCAPE = 'landscape';

  static getDeviceClass(): string {
    return /(iPhone|Android).*Mobile/i.test(navigator.userAgent)
      ? EnvironmentUtils.DEVICE_MOBILE
      : EnvironmentUtils.DEVICE_DESKTOP;
  }

  static getHostingEnvironment(): string {
    if (SorvikUtils.sorvikEnvironmentExists()) return EnvironmentUtils.HOST_STATION;
    // A mobile app's web view calls this function of the page.
    return typeof (globalThis as { pageReady?: unknown }).pageReady === 'function'
      ? EnvironmentUtils.HOST_APP
      : EnvironmentUtils.HOST_BROWSER;
  }

  /** Only phones and tablets know an orientation; everything else counts as landscape. */
  static getOrientation(): string {
    return globalThis.orientation === 0
      ? EnvironmentUtils.ORIENTATION_PORTRAIT
      : EnvironmentUtils.ORIENTATION_LANDSCAPE;
  }
}
