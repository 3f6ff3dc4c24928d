export type TimerHandle = ReturnType<typeof setInterval>;

/** What the simulated plant needs of its host. */
export interface Plugin {
  setInterval(handler: () => void, timeout: number): TimerHandle;
  setTimeout(handler: () => void, timeout: number): TimerHandle;
  clearInterval(handle: TimerHandle): void;
  logError(message: string): void;
  logWarn(message: string): void;
  logInfo(message: string): void;
  /** Hands one reply to a native host, one character per byte, under the key of its request. */
  publishMessage(key: string, data: string): void;
}

/** Hosts know the object by this global name. */
export function installPlugin(plugin: Plugin): void {
  Object.assign(globalThis, { Plugin: plugin });
}

export function installedPlugin(): Plugin | undefined {
  return (globalThis as { Plugin?: unknown }).Plugin as Plugin | undefined;
}
