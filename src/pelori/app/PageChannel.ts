import { Singleton } from '#core/utils/Singleton.ts';
import { Bus, type BusSubscription } from '#pelori/page/Bus.ts';

interface PageMessage {
  /** When it was sent, in ms since 1970. */
  time: number;
}

/**
 * Carries messages between the open pages of this origin. A page doesn't hear what it sends itself, which holds only
 * as long as it has one `BroadcastChannel`: this class's.
 */
export class PageChannel extends Singleton {
  private readonly channel = new BroadcastChannel('pelori');
  private readonly received = new Bus<Record<string, PageMessage>>();

  constructor() {
    super();
    this.channel.onmessage = ({ data }: MessageEvent<{ topic: string; message: PageMessage }>) =>
      this.received.publish(data.topic, data.message);
  }

  publish(topic: string): void {
    this.channel.postMessage({ topic, message: { time: Date.now() } satisfies PageMessage });
  }

  subscribe(topic: string, listener: (message: PageMessage) => void): BusSubscription {
    return this.received.subscribe(topic, listener);
  }
}
