/*
 * Checks which state and colour a value and its quality lead to, and where the colours come from.
 * The table puts each case through `getRenderInfo` twice, first without indications and then with
 * all of them. The last two tests import a fresh copy of the module, because the class reads the
 * station's colours at its first use and keeps them in static fields.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { QualityRendering } from './QualityRendering.ts';

afterEach(() => void vi.restoreAllMocks());

/**
 * The defaults of the class. Station settings can replace the first three; the red is fixed.
 */
const GREY = '#808080';
const BLUE = '#0000FF';
const MAGENTA = '#FF00FF';
const RED = '#FF0000';

// `plain` without any indication, `indicated` with all of them and the one that set the colour.
test.each([
  { name: 'bad', quality: 0, value: 5, state: 'NONSPECIFIC', plain: RED, indicated: BLUE, by: 'Bad' },
  {
    name: 'missing quality',
    quality: null,
    value: 5,
    state: 'NONSPECIFIC',
    plain: RED,
    indicated: BLUE,
    by: 'Bad',
  },
  { name: 'configuration error', quality: 0x04, value: 5, state: 'CONFIGERR', plain: RED, indicated: RED },
  {
    name: 'sensor failure',
    quality: 0x10,
    value: 5,
    state: 'BADVALUE',
    plain: null,
    indicated: BLUE,
    by: 'Bad',
  },
  {
    name: 'device failure',
    quality: 0x0c,
    value: 5,
    state: 'BADVALUE',
    plain: null,
    indicated: BLUE,
    by: 'Bad',
  },
  {
    name: 'last known value',
    quality: 0x14,
    value: 5,
    state: 'BADVALUE',
    plain: null,
    indicated: BLUE,
    by: 'Bad',
  },
  {
    name: 'out of service',
    quality: 0x1c,
    value: null,
    state: 'OFFSCAN',
    plain: null,
    indicated: GREY,
    by: 'Scan',
  },
  { name: 'hidden', quality: 0x1c0, value: null, state: 'HIDDEN', plain: null, indicated: null },
  { name: 'good zero', quality: 0xc0, value: 0, state: 'OK', plain: null, indicated: null },
  { name: 'good text', quality: 0xc0, value: '12', state: 'OK', plain: null, indicated: null },
  { name: 'no value', quality: 0xc0, value: null, state: 'NAN', plain: null, indicated: MAGENTA, by: 'NaN' },
  {
    name: 'not a number',
    quality: 0xc0,
    value: NaN,
    state: 'NAN',
    plain: null,
    indicated: MAGENTA,
    by: 'NaN',
  },
  { name: 'a word', quality: 0xc0, value: 'abc', state: 'NAN', plain: null, indicated: MAGENTA, by: 'NaN' },
] as const)('$name', ({ quality, value, state, plain, indicated, ...rest }) => {
  const none = { indicateScanState: false, indicateBadState: false, indicateNaNState: false };
  // Only the indication that set the colour is reported: `by: 'Bad'` gives `{ indicateBadState:
  // true }`, while a configuration error gives nothing, as its red needs no indication.
  const by = 'by' in rest ? { [`indicate${rest.by}State`]: true } : {};
  const expected = { state: QualityRendering[`STATE_${state}`], ...none };
  expect(QualityRendering.getRenderInfo({ value, quality })).toEqual({ ...expected, colour: plain });
  const all = { indicateScanState: true, indicateBadState: true, indicateNaNState: true };
  expect(QualityRendering.getRenderInfo({ value, quality, ...all })).toEqual({
    ...expected,
    colour: indicated,
    ...by,
  });
});

test('the station sets the colours, which are read once', async () => {
  vi.resetModules();
  const fresh = await import('./QualityRendering.ts');
  // Has to be in place before the first `getRenderInfo`; the import alone reads no settings.
  const station = new StationDouble().install();
  try {
    // A number holds red in its lowest byte, so 0x0000ff becomes rgb(255, 0, 0); a colour name
    // such as 'silver' is taken as it stands.
    Object.assign(station.settings, {
      'Station\\NaNStateColor': 0x0000ff,
      OffscanColour: 'silver',
      'Station\\BadStateColor': '',
    });
    const colour = (quality: number) =>
      fresh.QualityRendering.getRenderInfo({
        value: null,
        quality,
        indicateScanState: true,
        indicateBadState: true,
        indicateNaNState: true,
      }).colour;
    // With a null value, the good quality 0xc0 ends as not-a-number; the two bad ones settle the
    // state before the value is looked at.
    const colours = { noNumber: colour(0xc0), offScan: colour(0x1c), bad: colour(0x0c) };
    expect(colours).toEqual({ noNumber: 'rgb(255, 0, 0)', offScan: 'silver', bad: BLUE });
    // One read for each configurable colour, though `getRenderInfo` ran three times.
    expect(station.argumentsOf('FrameworkServices.GetFrameworkSetting')).toHaveLength(3);
  } finally {
    station.remove();
  }
});

test('without a host the defaults stay and the failure is logged once', async () => {
  vi.resetModules();
  const fresh = await import('./QualityRendering.ts');
  const logger = await import('#pelori/page/PeloriFunctionalLogger.ts');
  const exception = vi.spyOn(logger.PeloriFunctionalLogger, 'exception');
  // The second round shows that a failed read isn't tried again: the class marks itself
  // initialised before it asks the host.
  for (let i = 0; i < 2; i++) {
    expect(fresh.QualityRendering.getRenderInfo({ value: 1, quality: 0 }).colour).toBe(RED);
  }
  expect(exception.mock.calls.map(([, context]) => context)).toEqual(['QualityRendering::_initialise']);
});
