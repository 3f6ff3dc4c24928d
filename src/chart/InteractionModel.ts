import type { Chart } from './Chart.ts';
import type { GestureContext } from './GestureContext.ts';

/** A handler may ask for a narrower event, chart or context than the chart promises. */
type InteractionHandler<E extends Event> = {
  handle(event: E, chart: Chart, context: GestureContext): void;
}['handle'];

/** What happens on input over the chart: handlers by the input event's name. */
export interface InteractionModel {
  /** The handlers end each gesture's context themselves; otherwise the next release anywhere does. */
  willDestroyContextMyself?: boolean;
  mouseenter?: InteractionHandler<MouseEvent>;
  mousedown?: InteractionHandler<MouseEvent>;
  mousewheel?: InteractionHandler<WheelEvent>;
  contextmenu?: InteractionHandler<MouseEvent>;
  dblclick?: InteractionHandler<MouseEvent>;
  touchstart?: InteractionHandler<TouchEvent>;
  touchmove?: InteractionHandler<TouchEvent>;
  touchend?: InteractionHandler<TouchEvent>;
  /** The system took the touch away. */
  touchcancel?: InteractionHandler<TouchEvent>;
}
