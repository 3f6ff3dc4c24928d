/*
 * Supplies the callbacks that draw a marker at a point's canvas position. The polygon factories
 * fix the number of sides and the angles and return a callback that sets the colours and then has
 * the corners traced by one shared method. Discs and crosses go through two module functions
 * instead. The styles set on the context are not restored afterwards.
 */
import type { PointCallback } from '#chart/ChartOptions.ts';

/** Markers of a series' points; sizes in pixels. */
export class TrazelsMarkerStyles {
  /**
   * Static methods exist before static fields are initialised, so the factory can be called here
   * although it is declared further down.
   */
  static readonly triangle = TrazelsMarkerStyles.shapeFunction(3);
  /**
   * The radius reaches to the corners, not the sides: turned by 45°, radius 10 puts them at about
   * ±7 and the sides lie level. Without the turn the same four corners make the diamond.
   */
  static readonly square = TrazelsMarkerStyles.shapeFunction(4, Math.PI / 4);
  static readonly diamond = TrazelsMarkerStyles.shapeFunction(4);
  static readonly pentagon = TrazelsMarkerStyles.shapeFunction(5);
  static readonly hexagon = TrazelsMarkerStyles.shapeFunction(6);
  /**
   * Steps of 144° visit every second corner of a pentagon, so the outline closes after five
   * corners and two full turns.
   */
  static readonly star = TrazelsMarkerStyles.shapeFunction(5, 0, (4 * Math.PI) / 5);

  static readonly circle: PointCallback = (_chart, _seriesName, context, x, y, color, radius) => {
    drawDisc(context, x, y, radius, 'transparent', color);
  };

  static readonly solidCircle: PointCallback = (_chart, _seriesName, context, x, y, color, radius) => {
    drawDisc(context, x, y, radius, color, color);
  };

  static readonly plus: PointCallback = (_chart, _seriesName, context, x, y, color, r) => {
    drawCross(context, color, [x - r, y, x + r, y], [x, y - r, x, y + r]);
  };

  static readonly ex: PointCallback = (_chart, _seriesName, context, x, y, color, r) => {
    drawCross(context, color, [x - r, y - r, x + r, y + r], [x - r, y + r, x + r, y - r]);
  };

  /**
   * Fills and strokes a polygon in the context's styles.
   * @param rotation of the first corner: 0 is straight up, π straight down.
   * @param step angle from one corner to the next; 0 spreads them evenly, more than that draws a star.
   */
  static regularShape(
    context: CanvasRenderingContext2D,
    sides: number,
    radius: number,
    x: number,
    y: number,
    rotation = 0,
    step = 0,
  ): void {
    const angle = step || (2 * Math.PI) / sides;
    context.beginPath();
    for (let corner = 0; corner < sides; corner++) {
      const direction = rotation + corner * angle;
      // Sine for x and negated cosine for y make angles run clockwise from straight up. After
      // beginPath the first lineTo only sets the starting point, so no moveTo is needed.
      context.lineTo(x + radius * Math.sin(direction), y - radius * Math.cos(direction));
    }
    context.closePath();
    context.fill();
    context.stroke();
  }

  /** Draws a hollow shape. */
  static shapeFunction(sides: number, rotation = 0, step = 0): PointCallback {
    return (_chart, _seriesName, context, x, y, color, radius) => {
      context.strokeStyle = color;
      context.fillStyle = 'transparent';
      TrazelsMarkerStyles.regularShape(context, sides, radius, x, y, rotation, step);
    };
  }

  static solidShapeFunction(sides: number, rotation = 0): PointCallback {
    return (_chart, _seriesName, context, x, y, color, radius) => {
      context.strokeStyle = color;
      context.fillStyle = color;
      TrazelsMarkerStyles.regularShape(context, sides, radius, x, y, rotation);
    };
  }
}

function drawDisc(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  fill: string,
  stroke: string,
): void {
  context.beginPath();
  context.fillStyle = fill;
  context.strokeStyle = stroke;
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
  context.stroke();
}

function drawCross(
  context: CanvasRenderingContext2D,
  color: string,
  ...strokes: [x1: number, y1: number, x2: number, y2: number][]
): void {
  context.beginPath();
  context.strokeStyle = color;
  for (const [x1, y1, x2, y2] of strokes) {
    // Starts a separate subpath, without which the second stroke would be joined to the end of the
    // first.
    context.moveTo(x1, y1);
    context.lineTo(x2, y2);
  }
  context.stroke();
}
