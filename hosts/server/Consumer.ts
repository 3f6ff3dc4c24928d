import { Subscription } from 'rxjs';
import type { MessageBus } from '#services/services/MessageBus.ts';
import type { Capsule } from '#services/wire/generated/Lumeo.js';
import type { Fields } from '#services/wire/MessageType.ts';

/** A registered page: the replies that wait for its stream, and what the server still does for it. */
export class Consumer {
  readonly work = new Subscription();
  private readonly waiting: Fields<Capsule>[] = [];
  private wake = (): void => {};

  constructor(readonly bus: MessageBus) {}

  push(capsule: Fields<Capsule>): void {
    this.waiting.push(capsule);
    this.wake();
  }

  async *replies(signal: AbortSignal): AsyncGenerator<Fields<Capsule>> {
    signal.addEventListener('abort', () => this.wake());
    while (!signal.aborted) {
      const capsule = this.waiting.shift();
      if (capsule) {
        yield capsule;
      } else {
        await new Promise<void>((resolve) => {
          this.wake = resolve;
        });
      }
    }
  }
}
