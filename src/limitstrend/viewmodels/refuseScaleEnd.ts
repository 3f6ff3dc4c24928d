import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';

/** Enough for the notice to hold beside what was typed, and too few for the noise of a computed percentage. */
const SIGNIFICANT_DIGITS = 7;

/** Why a text can't become the low or the high end of a scale; null if it can. */
export function refuseScaleEnd(
  text: string,
  isLow: boolean,
  [low, high]: TrendRange,
  localisation: SorvikTsLocalisation,
): string | null {
  const format = (end: number) => localisation.toLocaleFloat(Number(end.toPrecision(SIGNIFICANT_DIGITS)));
  const value = localisation.parseLocaleFloat(text);
  if (!Number.isFinite(value)) return `“${text}” is not a number`;
  // Upside down, a rising value would seem to fall.
  if (isLow && high != null && value >= high) return `must be below ${format(high)}`;
  if (!isLow && low != null && value <= low) return `must be above ${format(low)}`;
  return null;
}
