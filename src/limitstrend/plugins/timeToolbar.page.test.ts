import { afterEach, expect, test, vi } from 'vitest';
import { drag, mouse } from '#hosts/trend/pluginFixture.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';

const MINUTE = 60_000;
const NOW = Date.UTC(2024, 0, 15, 12);

let started: StartedTrend;
afterEach(() => started.remove());

async function start(showTimeSlider = true, settings = {}, width = 400) {
  const properties = { toolBars: { xAxis: { showTimeSlider } } };
  started = await startLimitsTrend({ width, properties, settings });
  const { trend, plant } = started;
  const find = (selector: string) => trend.querySelector(selector) as HTMLElement;
  await expect
    .poll(() => find('.ts-labels')?.childElementCount ?? 0)
    .toBeGreaterThan(showTimeSlider ? 0 : -1);
  plant.takeCalls();
  return {
    ...started,
    find,
    time: trend.limitsTrendDataModel.limitsTrendTimeData,
    /** Drags an element by so many pixels. */
    drag: (selector: string, distance: number) => {
      const { x, y, width, height } = find(selector).getBoundingClientRect();
      const [left, top] = [x + width / 2, y + height / 2];
      drag([left, top], [left + distance / 2, top], [left + distance, top]);
    },
  };
}

test('scrolls back into history and returns to live', async () => {
  const { find, time, drag, plant } = await start();
  const button = find('.btn-pause-resume');
  expect(button.title).toBe('Pause live updates');

  drag('.ts-bar', -20);
  const [left, right] = time.dateWindow as [number, number];
  expect(right).toBeLessThan(NOW - 5 * MINUTE);
  expect(right - left).toBe(60 * MINUTE);
  expect(time.realtime).toBe(false);
  expect(button.title).toBe('Resume live updates');
  // The host hears of the move once, when it is over.
  await expect.poll(() => plant.takeCalls().filter((call) => call.startsWith('Date'))).toHaveLength(1);

  button.click();
  plant.tick();
  await expect.poll(() => time.rightDate).toBe(plant.now);
  expect(time.realtime).toBe(true);
  expect(button.title).toBe('Pause live updates');
});

test('an end of the bar sets the period, and the trend stays live', async () => {
  const { find, time, drag, plant } = await start();
  const [handle] = started.trend.querySelectorAll<HTMLElement>('.ts-handle');
  const { x, y } = (handle as HTMLElement).getBoundingClientRect();
  mouse('mousedown', x + 4, y + 12, { buttons: 1 });
  mouse('mousemove', x + 34, y + 12, { buttons: 1 });
  plant.tick();
  await expect.poll(() => time.rightDate).toBe(plant.now);
  mouse('mousemove', x + 35, y + 12, { buttons: 1 });
  mouse('mouseup', x + 35, y + 12);
  expect(time).toMatchObject({ realtime: true, rightDate: plant.now });
  expect(time.period).toBeLessThan(45 * MINUTE);

  drag('.ts-handle', 300);
  expect(time.period).toBe(5000);
  await expect.poll(() => Number.parseFloat(find('.ts-bar').style.width)).toBeGreaterThan(5);
});

test('a window shorter than a sample interval becomes one interval long, not none', async () => {
  const HOUR = 60 * MINUTE;
  const { time, drag, plant } = await start(true, { interval: HOUR, numSamples: 9, periodId: 3 });
  drag('.ts-handle', 300);
  expect(time.period).toBeLessThan(HOUR);
  await expect.poll(() => time.period).toBe(HOUR);

  Object.assign(plant.settings, { numSamples: 1, periodId: 0 });
  plant.sendSettings();
  expect(time.period).toBe(HOUR);
});

test('an arrow steps once, and on while it is held; the host hears of it on release', async () => {
  const { find, time, plant } = await start();
  vi.useFakeTimers();
  const arrow = find('.ts-arrow-left');
  arrow.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(time.rightDate).toBe(NOW - 5 * MINUTE);
  vi.advanceTimersByTime(1000);
  expect(time.rightDate).toBe(NOW - 7 * 5 * MINUTE);
  expect(plant.takeCalls()).toEqual([]);
  document.dispatchEvent(new MouseEvent('mouseup'));
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  expect(time.rightDate).toBe(NOW - 7 * 5 * MINUTE);
  expect(plant.takeCalls().filter((call) => call.startsWith('Date'))).toHaveLength(1);
});

test('a step across a clock change keeps the period, and the keys keep a handle in its track', async () => {
  const { find, time } = await start();
  const period = 28 * 24 * 60 * MINUTE;
  time.setDateWindow(null, Date.UTC(2023, 9, 29, 12), period);
  const press = (type: string) => document.dispatchEvent(new MouseEvent(type));
  find('.ts-arrow-left').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  press('mouseup');
  expect(time).toMatchObject({ rightDate: Date.UTC(2023, 9, 27, 11), period });

  const handle = find('.ts-handle');
  const place = () => Number.parseFloat(handle.style.left);
  for (let count = 0; count < 40; count++) {
    handle.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft' }));
  }
  expect(place()).toBe(0);
  handle.dispatchEvent(new KeyboardEvent('keyup'));
});

test('on a zoomed chart it moves the zoom; resuming resets it first', async () => {
  const { find, time, drag, chart, trend } = await start();
  const window = time.dateWindow;
  chart.doZoomByPerc(0.5, 1, 0, 1);
  drag('.ts-bar', -20);
  expect(time.dateWindow).toEqual(window);
  expect(chart.xRange).toEqual(time.visibleDateWindow);
  expect(time.visibleDateWindow[1]).toBeLessThan(NOW - 5 * MINUTE);

  find('.btn-pause-resume').click();
  expect(time.realtime).toBe(false);
  await expect.poll(() => time.realtime).toBe(true);
  expect(trend.limitsTrendDataModel.traceCanvas.isZoomed()).toBe(false);
});

test('an end that is dragged away and back leaves the window as it was', async () => {
  const { time } = await start();
  const window = time.dateWindow;
  const { x, y } = (started.trend.querySelectorAll('.ts-handle')[1] as HTMLElement).getBoundingClientRect();
  drag([x + 4, y + 12], [x + 34, y + 12], [x + 4, y + 12]);
  expect(time.dateWindow).toEqual(window);
});

test('marks the reference line while its scale has it', async () => {
  const { find, trend } = await start();
  const { hairlines } = trend.limitsTrendDataModel;
  const mark = find('.timeslider-referenceline');
  expect(mark.hidden).toBe(true);
  hairlines.add(NOW - 30 * MINUTE);
  expect(mark.hidden).toBe(false);
  expect(Number.parseFloat(mark.style.left)).toBe(50);
  hairlines.update(NOW - 30 * MINUTE, NOW - 600 * MINUTE);
  expect(mark.hidden).toBe(true);
});

test('in large text, too, no time covers another', async () => {
  document.documentElement.style.fontSize = '200%';
  const { find } = await start(true, {}, 1200);
  const places = Array.from(find('.ts-labels').children, (time) => time.getBoundingClientRect());
  document.documentElement.style.fontSize = '';
  expect(places.length).toBeGreaterThan(1);
  const covered = places.filter(({ left }, index) => left < (places[index - 1]?.right ?? 0));
  expect(covered).toEqual([]);
});

test('without a slider the button is there alone', async () => {
  const { find } = await start(false);
  expect(find('.ts-container')).toBeNull();
  expect(find('.btn-pause-resume').offsetWidth).toBeGreaterThan(0);
});
