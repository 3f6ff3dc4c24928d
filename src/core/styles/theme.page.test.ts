import { afterEach, expect, test } from 'vitest';
import './theme.css';

afterEach(() => delete document.documentElement.dataset.theme);

const GROUNDS = ['surface-page', 'surface', 'surface-raised'];
const statuses = ['critical', 'important', 'information', 'success'];

test.each([
  {
    what: 'text',
    contrast: 4.5,
    colours: ['text', 'text-quiet', 'link', 'configuration-error'],
    on: GROUNDS,
  },
  {
    what: 'text in a selected row',
    contrast: 4.5,
    colours: ['text', 'text-quiet'],
    on: ['surface-selected'],
  },
  { what: 'a bad value', contrast: 7, colours: ['bad-text'], on: ['bad-surface'] },
  { what: 'the mark of a status', contrast: 4.5, colours: ['on-status'], on: statuses },
  { what: 'what is not text', contrast: 3, colours: ['focus', 'line-control', ...statuses], on: GROUNDS },
])('$what can be told from its ground', ({ contrast, colours, on }) => {
  for (const theme of ['dark', 'light']) {
    document.documentElement.dataset.theme = theme;
    expect(tooFaint(colours, on, contrast)).toEqual([]);
  }
});

test('an alarm, acknowledged or lit, stands out from the dark ground', () => {
  const colours = ['critical', 'urgent', 'high', 'low'].flatMap((priority) => [
    `alarm-${priority}`,
    `alarm-${priority}-acknowledged`,
  ]);
  expect(tooFaint(colours, ['surface-page', 'surface'], 2.95)).toEqual([]);
});

function tooFaint(colours: string[], grounds: string[], contrast: number): string[] {
  return colours.flatMap((colour) =>
    grounds
      .map((ground) => ({ ground, ratio: contrastOf(luminance(colour), luminance(ground)) }))
      .filter(({ ratio }) => !(ratio >= contrast))
      .map(({ ground, ratio }) => `${colour} on ${ground}: ${ratio.toFixed(1)}`),
  );
}

/** As WCAG 2 defines it: from 1 to 21. */
function contrastOf(first: number, second: number): number {
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

function luminance(colour: string): number {
  const text = getComputedStyle(document.documentElement).getPropertyValue(`--${colour}`);
  const [red = Number.NaN, green = Number.NaN, blue = Number.NaN] = [1, 3, 5].map((start) => {
    const part = Number.parseInt(text.slice(start, start + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
