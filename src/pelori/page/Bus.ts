import ko from 'knockout';
import { Constants } from './Constants.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

type Listener = (message: never) => void;

/** What each topic carries. Whoever owns a message adds its topic with `declare module '#pelori/page/Bus.ts'`. */
export interface Messages {
  [Constants.EVENT_CONTENT_AREA_RESIZED]: undefined;
  [Constants.TOPIC_RELOAD]: string;
}

export type Topic = keyof Messages;

/** Ended by whoever subscribed, at the latest when that is disposed itself. */
export interface BusSubscription {
  dispose(): void;
}

/**
 * Carries messages between the parts of one page. Topics match exactly; subscribers are called at once, in the order
 * in which they subscribed, and get the message itself, not a copy.
 */
export class Bus<Contents = Messages> {
  private readonly listeners = new Map<string, Set<{ listener: Listener }>>();
  private readonly latest = new Map<string, unknown>();

  /** A message may be left out where its topic allows none. */
  publish<Name extends keyof Contents & string>(
    topic: Name,
    ...[message]: undefined extends Contents[Name] ? [message?: Contents[Name]] : [message: Contents[Name]]
  ): void {
    this.latest.set(topic, message);
    const listeners = this.listeners.get(topic);
    // A subscriber may add others, which don't hear this message, and end some, which don't hear it any more.
    for (const entry of listeners ? [...listeners] : []) {
      if (!listeners?.has(entry)) continue;
      try {
        ko.ignoreDependencies(entry.listener as (message: unknown) => void, undefined, [message]);
      } catch (error) {
        PeloriFunctionalLogger.exception(error, `Bus::publish | ${topic}`);
      }
    }
  }

  subscribe<Name extends keyof Contents & string>(
    topic: Name,
    listener: (message: Contents[Name]) => void,
  ): BusSubscription {
    const entry = { listener: listener as Listener };
    const listeners = this.listeners.get(topic) ?? new Set();
    this.listeners.set(topic, listeners.add(entry));
    return {
      dispose: () => {
        listeners.delete(entry);
        // Topics that carry a single reply, each under a name of its own, would pile up.
        if (listeners.size === 0 && this.listeners.get(topic) === listeners) this.listeners.delete(topic);
      },
    };
  }

  /** The last message of a topic, or nothing. */
  last<Name extends keyof Contents & string>(topic: Name): Contents[Name] | undefined {
    return this.latest.get(topic) as Contents[Name] | undefined;
  }

  /** Forgets the last message of a topic; nobody is told. */
  clear(topic: keyof Contents & string): void {
    this.latest.delete(topic);
  }
}

/** The page's bus. */
export const bus = new Bus();
