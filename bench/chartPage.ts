import { Chart } from '#chart/Chart.ts';
import { compare, type Ratio } from './compare.ts';

const SERIES = 10;
const SAMPLES = 10_000;

interface Stroke {
  color: string;
  lineWidth: number;
  /** x and y of each point; a not-a-number x comes before one that starts a new line. */
  points: number[];
}

/** Runs in a page: one canvas is drawn by a chart, the other by a loop over the very lines that such a chart draws. */
export async function measure(): Promise<Ratio[]> {
  // A context that was listened to stays slower.
  const model = createChart();
  const strokes = recordStrokes(model.drawingContext, () => model.updateOptions({}));
  model.destroy();
  const chart = createChart();
  const canvas = chart.canvas.cloneNode() as HTMLCanvasElement;
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;

  const result = await compare(
    `a chart of ${SERIES} series of ${SAMPLES} samples, drawn anew / its lines drawn by a bare loop`,
    1.6,
    () => {
      chart.updateOptions({});
      finish(chart.drawingContext);
    },
    () => {
      context.clearRect(0, 0, canvas.width, canvas.height);
      for (const { color, lineWidth, points } of strokes) {
        context.strokeStyle = color;
        context.lineWidth = lineWidth;
        context.beginPath();
        for (let index = 0; index < points.length; index += 2) {
          if (Number.isNaN(points[index]))
            context.moveTo(points[++index] as number, points[index + 1] as number);
          else context.lineTo(points[index] as number, points[index + 1] as number);
        }
        context.stroke();
      }
      finish(context);
    },
  );
  if (canvas.toDataURL() !== chart.canvas.toDataURL()) throw new Error('The two canvases differ');
  return [result];
}

function createChart(): Chart {
  const element = document.body.appendChild(document.createElement('div'));
  element.style.cssText = 'width: 1000px; height: 400px';
  const names = Array.from({ length: SERIES }, (_, index) => `series ${index}`);
  const chart = new Chart(element).initialise();
  chart.updateOptions({
    labels: ['time', ...names],
    series: Object.fromEntries(names.map((name, index) => [name, { color: `hsl(${index * 36}, 70%, 40%)` }])),
    data: Array.from({ length: SAMPLES }, (_, row) => [
      row * 1000,
      ...names.map((_, index) => 10 * index + 20 * Math.sin(row / 900) + ((row * 7919) % 13)),
    ]),
  });
  return chart;
}

/** A canvas only notes what it is told, until someone looks. */
function finish(context: CanvasRenderingContext2D): void {
  context.getImageData(0, 0, 1, 1);
}

/** The lines that something draws on a context. */
function recordStrokes(context: CanvasRenderingContext2D, draw: () => void): Stroke[] {
  const strokes: Stroke[] = [];
  let points: number[] = [];
  Object.assign(context, {
    beginPath() {
      points = [];
      CanvasRenderingContext2D.prototype.beginPath.call(context);
    },
    moveTo: (x: number, y: number) => points.push(Number.NaN, x, y),
    lineTo: (x: number, y: number) => points.push(x, y),
    stroke() {
      const { strokeStyle, lineWidth } = context;
      if (points.length > 0) strokes.push({ color: String(strokeStyle), lineWidth, points });
    },
  });
  draw();
  for (const name of ['beginPath', 'moveTo', 'lineTo', 'stroke'] as const)
    delete (context as Partial<typeof context>)[name];
  return strokes;
}
