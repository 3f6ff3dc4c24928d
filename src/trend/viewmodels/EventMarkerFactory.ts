import { Signal } from '#core/utils/Signal.ts';
import { EventPriority } from '#trend/models/EventPriority.ts';
import critical from '#trend/res/event-critical.svg';
import high from '#trend/res/event-high.svg';
import low from '#trend/res/event-low.svg';
import urgent from '#trend/res/event-urgent.svg';

/** A marker's image and its size in page pixels, of which the image may have more. */
export interface CanvasMarker {
  image: HTMLCanvasElement;
  width: number;
  height: number;
}

const ICONS: Partial<Record<number, string>> = {
  [EventPriority.Critical]: critical,
  [EventPriority.Urgent]: urgent,
  [EventPriority.High]: high,
  [EventPriority.Low]: low,
};

const canvasMarkerSize = 18;
const canvasLineMarkerSize = 26;
const LINE_COLOR = 'rgba(0, 191, 191, 0.5)';

/** Makes the marks of the events, one image for each priority. */
export class EventMarkerFactory {
  /** An icon has arrived; until then its marker was blank. */
  readonly loaded = new Signal();
  private readonly icons = new Map<number, CanvasMarker>();
  private lineMarker: CanvasMarker | null = null;

  getCanvasMarker(priority: number, isLine: boolean): CanvasMarker {
    return isLine ? this.getCanvasLineMarker(priority) : this.getCanvasIconMarker(priority);
  }

  /** A thin line in place of the icon, for events of low priority in large numbers. */
  getCanvasLineMarker(priority: number): CanvasMarker {
    if (priority !== EventPriority.Low) throw new Error('Request for unknown marker');
    if (!this.lineMarker) {
      const { marker, context } = createMarker(canvasLineMarkerSize);
      context.fillStyle = LINE_COLOR;
      context.fillRect(Math.round(canvasLineMarkerSize / 2), 0, 1, canvasLineMarkerSize);
      this.lineMarker = marker;
    }
    return this.lineMarker;
  }

  /** Empty for an unknown priority. */
  getSVGUrl(priority: number): string {
    return ICONS[priority] ?? '';
  }

  private getCanvasIconMarker(priority: number): CanvasMarker {
    const cached = this.icons.get(priority);
    if (cached) return cached;
    const url = this.getSVGUrl(priority);
    if (!url) throw new Error('Request for unknown marker');
    const { marker, context } = createMarker(canvasMarkerSize);
    this.icons.set(priority, marker);
    const icon = new Image();
    icon.onload = () => {
      context.drawImage(icon, 0, 0, marker.width, marker.height);
      this.loaded.dispatch();
    };
    icon.src = url;
    return marker;
  }
}

/** Makes an empty marker with the pixels of the screen on which it is first shown. */
function createMarker(size: number): { marker: CanvasMarker; context: CanvasRenderingContext2D } {
  const image = document.createElement('canvas');
  const scale = Math.ceil(devicePixelRatio);
  image.width = size * scale;
  image.height = size * scale;
  const context = image.getContext('2d') as CanvasRenderingContext2D;
  context.scale(scale, scale);
  return { marker: { image, width: size, height: size }, context };
}
