import { Chart } from '#chart/Chart.ts';
import type { ChartOptions } from '#chart/ChartOptions.ts';

/** An element of 200 by 100 pixels at the page's corner. */
export function createChartElement(): HTMLElement {
  const element = document.createElement('div');
  element.style.cssText = 'position: absolute; left: 0; top: 0; width: 200px; height: 100px';
  return document.body.appendChild(element);
}

/** A chart whose times 0 to 200 and values 0 to 100 are its own pixels, from its lower left corner. */
export function createChart(options: ChartOptions = {}): Chart {
  const { data, ...rest } = options;
  const chart = new Chart(createChartElement(), rest).initialise();
  const labels = [
    'time',
    ...Array.from({ length: (data?.[0]?.length ?? 1) - 1 }, (_, index) => `s${index + 1}`),
  ];
  chart.updateOptions({
    labels,
    dateWindow: [0, 200],
    isZoomedIgnoreProgrammaticZoom: true,
    valueRange: [0, 100],
    color: 'black',
    ...(data && { data }),
    ...rest,
  });
  return chart;
}

/** The heights at which a column of the canvas is painted, in page pixels above its lower edge. */
export function inkAt(canvas: HTMLCanvasElement, x: number): { from: number; to: number } | null {
  const ratio = devicePixelRatio;
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  const { data } = context.getImageData(Math.floor(x * ratio), 0, 1, canvas.height);
  const painted = Array.from({ length: canvas.height }, (_, row) => row).filter(
    (row) => (data[row * 4 + 3] ?? 0) > 100,
  );
  if (painted.length === 0) return null;
  return {
    from: (canvas.height - 1 - Math.max(...painted)) / ratio,
    to: (canvas.height - Math.min(...painted)) / ratio,
  };
}
