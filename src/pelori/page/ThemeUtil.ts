import { askStation } from '#core/interop/askStation.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { Constants } from './Constants.ts';

export class ThemeUtil {
  /** The station's colour theme; dark in any other host. */
  static getColorTheme(): number {
    const { COLOR_THEME_DARK } = Constants;
    return SorvikUtils.sorvikEnvironmentExists()
      ? (askStation('ColorTheme', SorvikUtils.colorTheme) ?? COLOR_THEME_DARK)
      : COLOR_THEME_DARK;
  }

  /** Names the theme's resource folder. */
  static getColorThemeName(): string {
    return ThemeUtil.getColorTheme() === Constants.COLOR_THEME_DARK
      ? Constants.COLOR_THEME_NAME_DARK
      : Constants.COLOR_THEME_NAME_LIGHT;
  }
}
