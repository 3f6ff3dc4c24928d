import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import '#core/styles/theme.css';
import { click, createTrend, drag, logger, mouse, type TrendProbe } from '#hosts/trend/pluginFixture.ts';

let trend: TrendProbe;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // One row for each hundred pixels; the first trace at 50, the second from 0 to 200.
  trend = createTrend([0, 1, 2, 3, 4].map((row) => [row * 100_000, 50, row * 50]));
  trend.model.hairlines.clickToAddHairline = true;
});

afterEach(() => {
  trend.dispose();
  trend.parentElement?.remove();
  vi.useRealTimers();
});

const times = () => [...trend.model.hairlines.hairlines.keys()];
const shown = (selector: string) =>
  [...trend.querySelectorAll<HTMLElement>(selector)].filter((element) =>
    element.checkVisibility({ visibilityProperty: true }),
  );
const lefts = () => shown('.trazel-hairline').map(({ style }) => style.left);
const labels = () => shown('.hairline-value').map(({ textContent }) => textContent.trim());

function addHairline(x: number): void {
  mouse('mouseenter', x, 5);
  click(x, 5);
  vi.advanceTimersByTime(300);
  // The hairline lies between the pointer and the plot now.
  leave();
}

function point(x: number, y: number): void {
  mouse('mouseenter', x, y);
  mouse('mousemove', x, y);
  vi.advanceTimersByTime(200);
}

function leave(): void {
  trend.chart.mouseEventElement.dispatchEvent(new MouseEvent('mouseleave'));
  vi.advanceTimersByTime(200);
}

test('a click adds a hairline with its values', () => {
  addHairline(100);
  expect(times()).toEqual([100_000]);
  expect(lefts()).toEqual(['100px']);
  expect(labels()).toEqual(['50', '50']);
  const [first, second] = shown('.hairline-value').map((label) => label.getBoundingClientRect());
  expect(Math.abs((first?.top ?? 0) - (second?.top ?? 0))).toBeGreaterThanOrEqual(first?.height ?? 0);
});

test.each([
  {
    name: 'a double click',
    act: () => [
      click(100, 20),
      click(100, 20),
      trend.chart.fireEvent('dblclick', { canvasx: 100, canvasy: 20 }),
    ],
  },
  { name: 'a right click', act: () => click(100, 20, 2) },
  {
    name: 'a click while that is switched off',
    act: () => {
      trend.model.hairlines.clickToAddHairline = false;
      click(100, 20);
    },
  },
  { name: 'the fifth click', before: 4, act: () => click(350, 5) },
])('$name adds none', ({ act, before = 0 }) => {
  for (let index = 0; index < before; index++) addHairline(50 + 50 * index);
  act();
  vi.advanceTimersByTime(1000);
  expect(times()).toHaveLength(before);
});

test('a hairline follows the hand along the time axis and keeps in its plot', () => {
  const finished = vi.fn();
  trend.model.hairlines.addSignalListener('dragFinished', finished);
  addHairline(100);
  drag([100, 150], [140, 10], [160, 10]);
  expect(times()).toEqual([160_000]);
  expect(lefts()).toEqual(['160px']);
  expect(labels()).toEqual(['50', '80']);
  expect(finished).toHaveBeenCalledExactlyOnceWith('dragFinished', 100_000, 160_000);
  expect(trend.model.hairlines.hairline(160_000)?.pinned).toBe(false);

  drag([160, 150], [900, 150]);
  expect(times()).toEqual([400_000]);
  expect(lefts()).toEqual(['398px']);
  expect(trend.model.hairlines.hairline(400_000)?.pinned).toBe(true);
});

test('with snapping, clicks and drops take the nearest row', () => {
  trend.model.hairlines.snap = true;
  addHairline(120);
  expect(times()).toEqual([100_000]);
  drag([100, 150], [170, 150]);
  expect(times()).toEqual([200_000]);
});

test('a hairline refuses the place of another one', () => {
  addHairline(100);
  addHairline(200);
  drag([100, 150], [200, 150]);
  expect(times()).toEqual([100_000, 200_000]);
  expect(lefts()).toEqual(['200px', '100px']);
});

test('a double click removes a hairline where that is allowed', () => {
  addHairline(100);
  trend.model.hairlines.doubleClickToRemoveHairline = true;
  mouse('dblclick', 100, 150);
  addHairline(200);
  mouse('dblclick', 200, 150);
  expect(times()).toEqual([100_000]);
  expect(trend.querySelectorAll('.trazel-hairline, .hairline-flag-container')).toHaveLength(2);
});

test('a hairline keeps to its time while the window moves', () => {
  addHairline(100);
  trend.chart.zoomX([50_000, 250_000]);
  expect(lefts()).toEqual(['100px']);
  expect(getComputedStyle(trend.querySelector('.trazel-hairline') as Element).transitionProperty).toBe(
    'none',
  );
  trend.chart.zoomX([150_000, 250_000]);
  expect(lefts()).toEqual([]);
  expect(labels()).toEqual([]);
  trend.chart.zoomX([0, 400_000]);
  expect(lefts()).toEqual(['100px']);
});

test('a flag is filled before it is placed and stays inside the plot', () => {
  trend.model.hairlines.addSignalListener(
    'added',
    (_name, time: number) => {
      const flag = document.createElement('div');
      flag.style.cssText = `height: 20px; width: ${time > 200_000 ? 150 : 900}px`;
      trend.views.hairlines.plugin?.getFlagDivForHairline(time)?.append(flag);
    },
    null,
    2,
  );
  addHairline(300);
  addHairline(100);
  const [pushed, tooWide] = [300_000, 100_000].map(
    (time) => trend.views.hairlines.plugin?.getFlagDivForHairline(time)?.firstChild as HTMLElement,
  );
  expect(pushed?.getBoundingClientRect().right).toBe(400);
  expect(tooWide?.checkVisibility({ visibilityProperty: true })).toBe(false);
  // The flag takes the hairline along.
  drag([260, 10], [160, 10]);
  expect(times()).toEqual([100_000, 200_000]);

  trend.model.hairlines.update(200_000, 350_000);
  trend.chart.doZoomByPerc(0, 1, 0.1, 0.9);
  const toolbar = trend.querySelector('.floating-toolbar')?.getBoundingClientRect();
  const beneath = pushed?.getBoundingClientRect();
  expect(beneath?.right, 'at its own line of several').toBe(400);
  expect(beneath?.top).toBeGreaterThanOrEqual(toolbar?.bottom ?? Number.NaN);
});

test('pointing raises a hairline and, where wanted, selects it', () => {
  trend.model.hairlines.mouseOverToSelectHairline = true;
  addHairline(100);
  addHairline(200);
  const lines = () =>
    [...trend.querySelectorAll<HTMLElement>('.trazel-hairline')].map(({ style }) => style.left);
  const line = document.elementFromPoint(100, 150) as HTMLElement;
  line.dispatchEvent(new MouseEvent('mouseenter'));
  expect(lines()).toEqual(['200px', '100px']);
  expect(trend.model.hairlines.hairline(100_000)?.selected).toBe(true);
  expect(line.matches('.selected')).toBe(true);
  line.dispatchEvent(new MouseEvent('mouseleave'));
  expect(line.matches('.selected')).toBe(false);
});

describe('crosshair', () => {
  const time = () => trend.model.hairlines.crosshair.date;
  const crosshair = () => shown('.crosshair-line').map(({ style }) => style.left);

  test('shows once the pointer rests, follows it and goes when it leaves', () => {
    mouse('mouseenter', 100, 20);
    mouse('mousemove', 100, 20);
    vi.advanceTimersByTime(150);
    expect(crosshair()).toEqual([]);
    vi.advanceTimersByTime(50);
    expect(crosshair()).toEqual(['100px']);
    expect(labels()).toEqual(['50', '50']);
    expect(shown('.crosshair-datetime')).toHaveLength(0);

    mouse('mousemove', 150, 20);
    mouse('mousemove', 200, 20);
    vi.advanceTimersByTime(50);
    expect(crosshair()).toEqual(['200px']);
    expect(labels()).toEqual(['50', '100']);

    leave();
    expect(crosshair()).toEqual([]);
    expect(labels()).toEqual([]);
    expect(time()).toBeNull();
  });

  test('one that only crosses the plot, or drags, shows none', () => {
    mouse('mouseenter', 100, 20);
    mouse('mousemove', 100, 20);
    leave();
    mouse('mouseenter', 100, 20);
    mouse('mousemove', 100, 20, { buttons: 1 });
    vi.advanceTimersByTime(1000);
    expect(crosshair()).toEqual([]);
  });

  test.each([false, true])(
    'stays away after a drag, begun at once, until the next move; panning: %s',
    (panMode) => {
      trend.model.traceCanvas.panMode = panMode;
      mouse('mouseenter', 100, 20);
      mouse('mousemove', 90, 20);
      mouse('mousemove', 100, 20);
      mouse('mousedown', 100, 20, { buttons: 1 });
      vi.advanceTimersByTime(300);
      mouse('mousemove', 200, 20, { buttons: 1 });
      mouse('mouseup', 200, 20);
      vi.advanceTimersByTime(1000);
      trend.chart.draw();
      expect(time()).toBeNull();
      expect(crosshair()).toEqual([]);
      point(200, 20);
      expect(time()).not.toBeNull();
    },
  );

  test('moves with the canvas under a pointer at rest', () => {
    trend.model.hairlines.snap = true;
    point(190, 20);
    expect(crosshair()).toEqual(['200px']);
    trend.chart.zoomX([10_000, 410_000]);
    expect(time()).toBe(200_000);
    expect(crosshair()).toEqual(['190px']);
    trend.views.plotInteraction.doPercZoom(0.5, 0.5, 0.5);
    expect(crosshair()).toEqual(['180px']);
  });

  test('near a trace shows its nearest point alone', () => {
    point(198, 100);
    expect(time()).toBe(198_400);
    expect(crosshair()).toEqual([]);
    expect(labels()).toEqual(['99.2']);
  });

  test('its labels lie on those of a hairline, and inside the trend', () => {
    point(200, 20);
    leave();
    addHairline(100);
    point(110, 20);
    expect(labels()).toEqual(['50', '50', '50', '55']);
    for (const x of [2, 398]) {
      point(x, 100);
      for (const label of shown('.hairline-value')) {
        const { left, right, top, bottom } = label.getBoundingClientRect();
        const isInside = left >= 0 && right <= 400 && top >= 0 && bottom <= 200;
        expect(isInside, `${label.textContent} at ${x}`).toBe(true);
      }
    }
  });

  test('tells its time beneath the plot', () => {
    trend.model.axes.xAxis.visible = true;
    point(200, 20);
    const [label] = shown('.crosshair-datetime').map((element) => element.getBoundingClientRect());
    expect(shown('.crosshair-datetime')[0]?.textContent).toMatch(/1:03:20 AM$/);
    const { y, h } = trend.chart.plotArea;
    expect((label as DOMRect).left + (label as DOMRect).width / 2).toBeCloseTo(200, 0);
    expect(label?.top).toBe(y + h + 3);
    mouse('mousemove', 5, 20);
    expect(shown('.crosshair-datetime')[0]?.getBoundingClientRect().left).toBe(0);
  });

  test('stays away while it is switched off', () => {
    trend.model.hairlines.crosshairVisible = false;
    point(100, 20);
    expect(time()).toBeNull();
    expect(crosshair()).toEqual([]);
  });
});

test('labels without room are hidden', () => {
  addHairline(100);
  expect(labels()).toHaveLength(2);
  trend.chart.resize(400, 30);
  expect(labels()).toEqual([]);
  expect(logger.lines.filter((line) => line.startsWith('warn'))).toEqual([]);
});

test('nothing is left behind', () => {
  addHairline(100);
  point(200, 20);
  click(300, 20);
  trend.dispose();
  vi.runAllTimers();
  expect(times()).toEqual([100_000]);
  expect(trend.querySelectorAll('.trazelsContent > *')).toHaveLength(0);
  expect(
    trend.chart.graphElement.querySelectorAll('.trazel-hairline, .hairline-value, .crosshair-line'),
  ).toHaveLength(0);
});

test('a click on a hairline that removes it leaves nothing of it', () => {
  addHairline(100);
  const [line] = shown('.trazel-hairline');
  line?.firstElementChild?.addEventListener('click', () => trend.model.hairlines.removeAll());
  line?.firstElementChild?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect({ times: times(), lines: lefts() }).toEqual({ times: [], lines: [] });
});
