import { commands } from 'vitest/browser';
import type { Script } from './Script.ts';

declare module 'vitest/browser' {
  interface BrowserCommands {
    startStation(): Promise<string>;
    stopStation(url: string): Promise<void>;
  }
}

/** A station server of its own for a test that runs in a page. */
export class PageStation {
  private constructor(readonly url: string) {}

  static async start(): Promise<PageStation> {
    return new PageStation(await commands.startStation());
  }

  /** Makes the server do what the script says, and tells what it was asked so far. */
  async play(
    script: Script = {},
  ): Promise<{ topic: string; reqno: string; type: string; fields: Record<string, unknown> }[]> {
    const reply = await fetch(`${this.url}/station/script`, { method: 'POST', body: JSON.stringify(script) });
    const requests = await reply.json();
    if (!reply.ok) throw new Error(requests.error);
    return requests;
  }

  stop(): Promise<void> {
    return commands.stopStation(this.url);
  }
}
