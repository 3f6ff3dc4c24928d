/**
 * Reads a date and time of which the format gives the order: "d", "M", "y", "h", "m" and "s", repeated for their width,
 * and "tt" for the day period, which the operator may leave out. Left out fields of the time are 0. Null for a text that
 * is none.
 */
export function parseDateTime(text: string, format: string, write: (time: number) => string): number | null {
  const fields = format.replace(/\[.*?\]/g, '').match(/d+|M+|y+|h+|m+|s+/g) ?? [];
  const numbers = text.match(/\d+/g) ?? [];
  if (numbers.length < 3 || numbers.length > fields.length) return null;
  const values = new Map(numbers.map((number, index) => [fields[index]?.[0], Number(number)]));
  const [day = 0, month = 0, year = 0, hour = 0, minute = 0, second = 0] = [...'dMyhms'].map((field) =>
    values.get(field),
  );
  const fullYear = year < 100 ? 2000 + year : year;
  const date = new Date(fullYear, month - 1, day, hour, minute, second);
  // The 31st of February would be a day in March.
  const isCalendarDate = date.getMonth() === month - 1 && date.getDate() === day;
  if (!isCalendarDate || hour > 23 || minute > 59 || second > 59) return null;
  if (!format.includes('tt') || hour > 12) return date.getTime();

  // Which half of the day it is, the culture's own words tell.
  const halves = [hour % 12, (hour % 12) + 12].map((half) => new Date(date).setHours(half));
  return halves.find((half) => lettersOf(write(half)) === lettersOf(text)) ?? date.getTime();
}

function lettersOf(text: string): string {
  return (text.match(/\p{L}/gu) ?? []).join('').toLowerCase();
}
