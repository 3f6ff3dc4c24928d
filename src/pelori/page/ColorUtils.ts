/** Converts between "#rrggbb" and the station's colour numbers, which hold red in the lowest byte. */
export class ColorUtils {
  static hexStringToBGR(hexString: string): number {
    return swapRedAndBlue(Number.parseInt(hexString.slice(1, 7), 16));
  }

  static bgrToHexString(color: number): string {
    return `#${swapRedAndBlue(color).toString(16).padStart(6, '0')}`;
  }
}

function swapRedAndBlue(color: number): number {
  return ((color & 0xff) << 16) | (color & 0xff00) | ((color >> 16) & 0xff);
}
