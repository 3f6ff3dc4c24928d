import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';

interface TimeOfDay {
  hours: number;
  minutes: number;
  seconds: number;
}

/** Reads "14:30", "14:30:15", "1430", "14" and whatever the operator's locale writes, such as "2:30 PM"; null for anything else. */
export function parseTimeOfDay(text: string): TimeOfDay | null {
  const [, hourText, separated, secondText, joined] =
    /^[^\d-]*(\d{1,2})(?:[^\d-]+(\d{2})(?:[^\d-]+(\d{2}))?|(\d{2}))?[^\d-]*$/.exec(text) ?? [];
  const hour = Number(hourText);
  const minutes = Number(separated ?? joined ?? 0);
  const seconds = Number(secondText ?? 0);
  if (!(hour < 24) || minutes > 59 || seconds > 59) return null;
  // "PM" tells which half of the day is meant; the "h" of "14 h 30" fits every hour
  const words = wordsOf(text);
  const candidates = words && hour <= 12 ? [hour, hour % 12, (hour % 12) + 12] : [hour];
  const hours = candidates.find((candidate) =>
    wordsOf(timeText(new Date(2024, 0, 1, candidate))).startsWith(words),
  );
  return hours === undefined ? null : { hours, minutes, seconds };
}

/** The seconds stand only where there are any. */
export function timeText(date: Date): string {
  const { instance } = SorvikTsLocalisation;
  return date.getSeconds()
    ? instance.getLocalisedTimeStringFromDate(date)
    : instance.getLocalisedShortTimeStringFromDate(date);
}

function wordsOf(text: string): string {
  return text.toLowerCase().replace(/[^\p{L}\p{M}]/gu, '');
}
