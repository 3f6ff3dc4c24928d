import ko from 'knockout';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

type Listener = (message: never) => void;

/** Ends itself at the latest when its owner is disposed. */
export interface BusSubscription {
  dispose(): void;
}

/**
 * Carries messages between the parts of one page. Topics match exactly; subscribers are called at once, in the order
 * in which they subscribed, and get the message itself, not a copy.
 */
export class Bus {
  private readonly listeners = new Map<string, Set<{ listener: Listener }>>();
  private readonly latest = new Map<string, unknown>();

  publish(topic: string, message?: unknown): void {
    this.latest.set(topic, message);
    const listeners = this.listeners.get(topic);
    // Over a copy, so that a subscriber may add others; one that was ended meanwhile is left out.
    for (const entry of listeners ? [...listeners] : []) {
      if (!listeners?.has(entry)) continue;
      try {
        ko.ignoreDependencies(entry.listener as (message: unknown) => void, undefined, [message]);
      } catch (error) {
        PeloriFunctionalLogger.exception(error, `Bus::publish | ${topic}`);
      }
    }
  }

  subscribe<Message>(topic: string, listener: (message: Message) => void): BusSubscription {
    const entry = { listener: listener as Listener };
    const listeners = this.listeners.get(topic) ?? new Set();
    this.listeners.set(topic, listeners.add(entry));
    return {
      dispose: () => {
        listeners.delete(entry);
        // Some topics are used for one reply only.
        if (listeners.size === 0 && this.listeners.get(topic) === listeners) this.listeners.delete(topic);
      },
    };
  }

  /** The last message of a topic, or nothing. */
  last<Message>(topic: string): Message | undefined {
    return this.latest.get(topic) as Message | undefined;
  }

  /** Forgets the last message of a topic; nobody is told. */
  clear(topic: string): void {
    this.latest.delete(topic);
  }
}

/** The page's bus. */
export const bus = new Bus();
