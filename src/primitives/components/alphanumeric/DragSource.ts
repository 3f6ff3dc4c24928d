import type { ElementLogger } from '#primitives/components/shared/Environment.ts';
import { LogGroups } from '#primitives/components/shared/LogGroups.ts';

export interface DragContent {
  /** The format that the drag offers its data in. */
  format: string;
  data: object;
}

export type DragContentCallback = () => DragContent;

/** Puts an application's content on a drag that starts inside an element. */
export class DragSource {
  dragContentCallback: DragContentCallback | null = null;

  constructor(
    readonly logger: ElementLogger,
    readonly element: HTMLElement,
  ) {
    element.addEventListener('dragstart', (event) => this.onDragStart(event));
  }

  registerDragContentCallback(callback: DragContentCallback): void {
    if (this.dragContentCallback) this.warn('Drag content callback has been changed');
    this.dragContentCallback = callback;
  }

  onDragStart(event: DragEvent): void {
    try {
      if (!this.dragContentCallback) {
        this.warn('Attempted to drag without a callback function defined');
        return;
      }
      const content: unknown = this.dragContentCallback();
      if (!isDragContent(content)) {
        const text = `The drag content was malformed. data=${JSON.stringify(content)}`;
        this.logger.error(LogGroups.binding, this.name(text));
        return;
      }
      const transfer = event.dataTransfer;
      if (!transfer) return;
      let { format, data } = content;
      // A browser without drag images takes no formats but "Text" and "URL".
      if (!transfer.setDragImage) [format, data] = ['Text', { type: format, payload: data }];
      transfer.effectAllowed = 'copy';
      transfer.setData(format, JSON.stringify(data));
    } catch (error) {
      this.logger.exception(LogGroups.view, this.name('Error in onDragStart'), error);
    }
  }

  private warn(text: string): void {
    this.logger.warn(LogGroups.binding, this.name(text));
  }

  private name(text: string): string {
    return `[${this.element.id}] ${text}`;
  }
}

function isDragContent(content: unknown): content is DragContent {
  const { format, data } = (content ?? {}) as Partial<DragContent>;
  return typeof format === 'string' && typeof data === 'object' && data !== null;
}
