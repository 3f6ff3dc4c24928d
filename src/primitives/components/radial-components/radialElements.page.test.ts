import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { DonutElement } from './donut/DonutElement.ts';
import { RadialGaugeElement } from './radial-gauge/RadialGaugeElement.ts';

beforeAll(() => {
  DonutElement.register();
  RadialGaugeElement.register();
});

afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/** Without motion, an element shows its new state at once. */
function stopMotion(): void {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
}

async function place<T extends DonutElement | RadialGaugeElement>(
  tag: string,
  attributes: Record<string, string | undefined> = {},
  size = [200, 200],
): Promise<T> {
  const element = document.createElement(tag) as T;
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  element.style.cssText = `width: ${size[0]}px; height: ${size[1]}px`;
  document.body.append(element);
  await element.updateComplete;
  return element;
}

/** The eighths of the ring that a sector covers, clockwise from the top. */
function eighths(element: DonutElement | RadialGaugeElement, path: Element | null | undefined): string {
  const radius = (element.innerRadius + element.outerRadius) / 2;
  return [0, 1, 2, 3, 4, 5, 6, 7]
    .filter((eighth) => {
      const angle = ((eighth + 0.5) / 4) * Math.PI;
      const point = new DOMPoint(radius * Math.sin(angle), -radius * Math.cos(angle));
      return (path as SVGPathElement).isPointInFill(point);
    })
    .join('');
}

const textOf = (element: Element, selector: string) => element.querySelector(selector)?.textContent;

test('the ring follows the size of its element', async () => {
  stopMotion();
  const gauge = await place<RadialGaugeElement>('zk-radialgauge', { title: 'bar' });
  expect(gauge).toMatchObject({ outerRadius: 90, innerRadius: 84, centerPoint: { x: 100, y: 100 } });
  const units = gauge.querySelector('.radial-gauge-units-text');
  expect(units?.getAttribute('transform')).toContain('translate(0, 52)');
  gauge.style.cssText = 'width: 300px; height: 120px';
  await expect.poll(() => gauge.outerRadius).toBe(50);
  expect(gauge.centerPoint).toEqual({ x: 150, y: 60 });
  gauge.title = 'psi';
  await gauge.updateComplete;
  expect(units?.textContent).toBe('psi');
});

test.each([
  { value: null, text: '' },
  { value: 2.5, text: '3' },
  { value: -2.5, text: '-3' },
  { value: 2.5, precision: 2, prefixText: '~', suffix: ' %', text: '~2.50 %' },
  { value: 2.5, precision: -1, prefixText: null, suffix: null, text: '3' },
  { value: -0.001, precision: 2, text: '-0.00' },
])('the value text of $value with $precision decimals is "$text"', ({ value, text, ...format }) => {
  const donut = Object.assign(document.createElement('zk-donut') as DonutElement, format);
  expect(donut.getValueString(value)).toBe(text);
});

test.each([
  { attributes: {}, sector: '', state: 'urgent', text: '0' },
  { attributes: { gaugevalue: '50' }, sector: '0123', state: 'warning', text: '50' },
  { attributes: { gaugevalue: '100' }, sector: '01234567', state: null, text: '100' },
  { attributes: { gaugevalue: '120' }, sector: '01234567', state: null, text: '120' },
  { attributes: { gaugevalue: '-25' }, sector: '67', state: 'urgent', text: '-25' },
  { attributes: { gaugevalue: 'x' }, sector: '', state: null, text: 'NaN' },
  { attributes: { gaugevalue: '5', minimum: '5', maximum: '5' }, sector: '', state: 'urgent', text: '5' },
  {
    attributes: {
      gaugevalue: '5',
      breakpoints: '[{"value":50,"state":"normal"},{"value":10,"state":"urgent"}]',
    },
    sector: '',
    state: 'normal',
    text: '5',
  },
  { attributes: { gaugevalue: '5', breakpoints: '[]' }, sector: '', state: null, text: '5' },
])('a gauge with $attributes', async ({ attributes, sector, state, text }) => {
  stopMotion();
  const gauge = await place<RadialGaugeElement>('zk-radialgauge', attributes);
  expect(eighths(gauge, gauge.querySelector('.value-mask-path'))).toBe(sector);
  const layer = gauge.querySelector('.radial-gauge-value');
  expect(layer?.getAttribute('data-radial-gauge-state') ?? null).toBe(state);
  expect(textOf(gauge, '.radial-gauge-value-text')).toBe(text);
});

test('the marker of a gauge sits at its target, and goes with it', async () => {
  stopMotion();
  const gauge = await place<RadialGaugeElement>('zk-radialgauge', { target: '25' });
  const marker = gauge.querySelector<SVGElement>('.radial-gauge-indicator');
  expect(marker?.getAttribute('transform')).toMatch(/^translate\(90, .*\) rotate\(90\)$/);
  gauge.removeAttribute('target');
  await gauge.updateComplete;
  expect(marker?.style.visibility).toBe('hidden');
});

test('each gauge draws through a mask of its own', async () => {
  const ids = [await place('zk-radialgauge'), await place('zk-radialgauge')].map((gauge) => {
    const id = gauge.querySelector('mask')?.id;
    expect(gauge.querySelector('.radial-gauge-value-parent')?.getAttribute('mask')).toBe(`url(#${id})`);
    return id;
  });
  expect(new Set(ids).size).toBe(2);
});

test('a new value moves on from what is drawn', async () => {
  const gauge = await place<RadialGaugeElement>('zk-radialgauge', { gaugevalue: '80' });
  await expect.poll(() => gauge.currentDisplayedValue, { interval: 5 }).toBeGreaterThan(20);
  const drawn = gauge.currentDisplayedValue;
  gauge.gaugeValue = 90;
  await gauge.updateComplete;
  await new Promise(requestAnimationFrame);
  expect(gauge.currentDisplayedValue).toBeGreaterThanOrEqual(drawn);
  await expect.poll(() => gauge.currentDisplayedValue, { timeout: 2000 }).toBe(90);
  expect(textOf(gauge, '.radial-gauge-value-text')).toBe('90');
});

const ONE_AND_THREE = '[{"value":1,"color":"red"},{"value":3,"color":"blue"}]';

test.each([
  { attributes: {}, sectors: [], total: '0' },
  { attributes: { values: ONE_AND_THREE }, sectors: ['01', '234567'], total: '4' },
  { attributes: { values: ONE_AND_THREE, filters: '[1]' }, sectors: ['01234567', ''], total: '1' },
  {
    attributes: { values: '[{"value":5,"color":"red"},{"value":-5,"color":"blue"}]' },
    sectors: ['', ''],
    total: '0',
  },
  {
    attributes: { values: '[{"value":5,"color":"red"},{"value":null,"color":"blue"}]' },
    sectors: ['', ''],
    total: 'NaN',
  },
  {
    attributes: { values: ONE_AND_THREE, precision: '1', prefixtext: '~', suffix: ' t' },
    sectors: ['01', '234567'],
    total: '~4.0 t',
  },
])('a donut with $attributes', async ({ attributes, sectors, total }) => {
  stopMotion();
  const donut = await place<DonutElement>('zk-donut', attributes);
  const paths = [...donut.querySelectorAll('.donut-value-container path')];
  expect(paths.map((path) => eighths(donut, path))).toEqual(sectors);
  expect(donut.querySelectorAll('.donut-value-cap-container path')).toHaveLength(sectors.length);
  expect(textOf(donut, '.donut-value-text')).toBe(total);
});

test('a donut keeps its sectors until their colours change, and its values when it is sent nonsense', async () => {
  stopMotion();
  const donut = await place<DonutElement>('zk-donut', { values: ONE_AND_THREE });
  const sectors = () => [...donut.querySelectorAll('.donut-value-container path')];
  const [first] = sectors();
  donut.values = [
    { value: 3, color: 'red' },
    { value: 1, color: 'blue' },
  ];
  donut.setAttribute('values', '[{');
  await donut.updateComplete;
  expect(sectors()[0]).toBe(first);
  expect(eighths(donut, first)).toBe('012345');
  donut.values = [{ value: 3, color: 'green' }];
  await donut.updateComplete;
  expect(sectors()).toHaveLength(1);
  expect(sectors()[0]).not.toBe(first);
});
