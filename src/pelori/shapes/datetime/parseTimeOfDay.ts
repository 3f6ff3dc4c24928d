import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';

interface TimeOfDay {
  hours: number;
  minutes: number;
}

/** Reads "14:30", "1430", "14" and whatever the operator's locale writes, such as "2:30 PM"; null for anything else. */
export function parseTimeOfDay(text: string): TimeOfDay | null {
  const [, hourText, separated, joined] =
    /^[^\d-]*(\d{1,2})(?:[^\d-]+(\d{2})|(\d{2}))?[^\d-]*$/.exec(text) ?? [];
  const hour = Number(hourText);
  const minutes = Number(separated ?? joined ?? 0);
  if (!(hour < 24) || minutes > 59) return null;
  // "PM" tells which half of the day is meant; the "h" of "14 h 30" fits every hour
  const words = wordsOf(text);
  const candidates = words && hour <= 12 ? [hour, hour % 12, (hour % 12) + 12] : [hour];
  const hours = candidates.find((candidate) => wordsOf(timeText(candidate)).startsWith(words));
  return hours === undefined ? null : { hours, minutes };
}

function timeText(hour: number): string {
  return SorvikTsLocalisation.instance.getLocalisedShortTimeStringFromDate(new Date(2024, 0, 1, hour));
}

function wordsOf(text: string): string {
  return text.toLowerCase().replace(/[^\p{L}\p{M}]/gu, '');
}
