/*
 * Measures the colours of the theme in a real browser, as the custom properties of the root
 * element give them. Pairs of colour and ground go through `tooFaint`, which returns a readable
 * line for each pair below the wanted contrast, so an empty list means success. The last test
 * switches the browser to forced colours and checks which properties still hold a fixed colour.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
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
  {
    what: 'what is not text',
    contrast: 3,
    colours: ['focus', 'line-control', 'bad-edge', ...statuses],
    on: GROUNDS,
  },
])('$what can be told from its ground', ({ contrast, colours, on }) => {
  // Both themes have to pass with the same pairs, so a colour changed for one theme can't go
  // unchecked in the other.
  for (const theme of ['dark', 'light']) {
    document.documentElement.dataset.theme = theme;
    expect(tooFaint(colours, on, contrast)).toEqual([]);
  }
});

test('an alarm stands out from the dark ground, and a bad value less than any', () => {
  const lit = ['critical', 'urgent', 'high', 'low'].map((priority) => `alarm-${priority}`);
  const acknowledged = lit.map((colour) => `${colour}-acknowledged`);
  expect([...tooFaint(lit, GROUNDS, 4.5), ...tooFaint(acknowledged, GROUNDS, 3)]).toEqual([]);
  // Turned round: the surface of a bad value must stay below 1.6 on every ground, so as not to
  // compete with the alarms.
  expect(tooFaint(['bad-surface'], GROUNDS, 1.6)).toHaveLength(GROUNDS.length);
});

test("where the system chooses the colours, every colour but an alarm's is one of its own", async () => {
  const { style } = [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .find((rule) => rule.cssText.startsWith(':root')) as CSSStyleRule;
  // A value that starts with # is a fixed colour; one that the system chooses is given by a
  // keyword.
  const ownColours = () =>
    [...style].filter((name) => /^#/.test(getComputedStyle(document.documentElement).getPropertyValue(name)));
  const emulate = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  await emulate('active');
  expect(ownColours().filter((name) => !name.startsWith('--alarm-'))).toEqual([]);
  await emulate('none');
  // Shows that the search does find fixed colours in normal mode, so the empty list above means
  // something.
  expect(ownColours()).toContain('--text');
});

function tooFaint(colours: string[], grounds: string[], contrast: number): string[] {
  // The comparison is negated rather than written as `<`, so that a colour that can't be read,
  // whose ratio is NaN, is reported too.
  return colours.flatMap((colour) =>
    grounds
      .map((ground) => ({ ground, ratio: contrastOf(luminance(colour), luminance(ground)) }))
      .filter(({ ratio }) => !(ratio >= contrast))
      .map(({ ground, ratio }) => `${colour} on ${ground}: ${ratio.toFixed(1)}`),
  );
}

/** The contrast of two luminances, from 1 to 21, as WCAG 2 defines it. */
function contrastOf(first: number, second: number): number {
  // White on black gives 1.05 / 0.05 = 21, and a colour on itself gives 1.
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

function luminance(colour: string): number {
  const text = getComputedStyle(document.documentElement).getPropertyValue(`--${colour}`);
  // Takes the digit pairs after the #, so it needs the form with six digits; '#fff' has no third
  // pair and ends as NaN.
  const [red = Number.NaN, green = Number.NaN, blue = Number.NaN] = [1, 3, 5].map((start) => {
    const part = Number.parseInt(text.slice(start, start + 2), 16) / 255;
    // Undoes the sRGB curve before the channels are weighted: the part 0x80 is 0.502 of the full
    // value but only about 0.216 of the light.
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
