/** Converts between the station's colour numbers, with red in the lowest byte, and colour texts. */
export class ColorUtils {
  /** A missing colour is black. */
  static bgrNumToRgbString(color: number | string | null | undefined): string {
    const bits = Number(color) | 0;
    return `rgb(${bits & 0xff}, ${(bits >> 8) & 0xff}, ${(bits >> 16) & 0xff})`;
  }

  static stringToBgrNum(color: string): number {
    const { r, g, b } = ColorUtils.stringToRgb(color);
    return r + (g << 8) + (b << 16);
  }

  /** The same for a display's own settings: what is no colour is black. */
  static hexStringToBGR(hexString: string | null | undefined): number {
    try {
      return ColorUtils.stringToBgrNum(hexString ?? '');
    } catch {
      return 0;
    }
  }

  /** Reads `rgb(255, 0, 0)` and `#ff0000`, also with a transparency, which is left out; raises for other texts. */
  static stringToRgb(color: string): { r: number; g: number; b: number } {
    const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})/i.exec(color)?.slice(1);
    const decimal = /^rgb\((\d+), *(\d+), *(\d+)\)$/i.exec(color)?.slice(1);
    const [r, g, b] = (hex ?? decimal ?? []).map((part) => Number.parseInt(part, hex ? 16 : 10));
    if (r == null || g == null || b == null || Math.max(r, g, b) > 255) {
      throw new Error(`Not a colour: ${color}`);
    }
    return { r, g, b };
  }
}
