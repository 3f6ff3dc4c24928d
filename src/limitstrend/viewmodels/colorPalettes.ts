/** The station's theme. */
export const ThemeEnum = { Classic: 0, Dark: 1, Light: 2, Default: 0 } as const;
export type ThemeEnum = (typeof ThemeEnum)[keyof typeof ThemeEnum];

export const PALETTE_COLUMNS = 8;

export const CLASSIC_PALETTE = listColors(`
  #FF8080 #FFFF80 #80FF80 #00FF80 #80FFFF #0080FF #FF80C0 #FF80FF
  #FF0000 #FFFF00 #80FF00 #00FF40 #00FFFF #0080C0 #8080C0 #FF00FF
  #804040 #FF8040 #00FF00 #008080 #004080 #8080FF #800040 #FF0080
  #800000 #FF8000 #008000 #008040 #0000FF #0000A0 #800080 #8000FF
  #400000 #804000 #004000 #004040 #000080 #000040 #400040 #400080
  #000000 #808000 #808040 #808080 #408080 #C0C0C0 #400040 #FFFFFF`);

/** From dark to light. */
const THEME_PALETTE = listColors(`
  #0a4166 #00473b #385019 #715812 #6c320f #590042 #452851 #273b7a
  #1272b2 #00736a #628b2c #c69a1f #bd571a #8f2368 #79458e #475c8f
  #45a8ea #56b8af #98c260 #ffd153 #f58d4d #d968aa #af7ac5 #708ccc
  #739bb5 #72a8a4 #a2b686 #e8d192 #cd9979 #bf7ea0 #a086ab #808eb0
  #8bc9f2 #9ed8d1 #bfd99c #ffe393 #f9b890 #eda6d3 #cfa4e0 #9cb5eb
  #d1e9fa #d8efe8 #e5f0d7 #fff4d4 #fde2d3 #f2d7e5 #ebdef0 #dae0f2`);

/** The colours that can be told from the theme's ground. */
export function getThemePalette(theme: number): readonly string[] {
  if (theme === ThemeEnum.Light) return THEME_PALETTE.slice(0, 4 * PALETTE_COLUMNS);
  return theme === ThemeEnum.Dark ? THEME_PALETTE.slice(2 * PALETTE_COLUMNS) : THEME_PALETTE;
}

function listColors(text: string): readonly string[] {
  return text.trim().split(/\s+/);
}
