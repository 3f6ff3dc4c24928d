import { App } from '#services/wendrel/App.ts';
import type { Plugin } from '#services/wendrel/Plugin.ts';

/** The mobile app's bridge; its operations work only as calls on the object itself. */
declare const AndroidPlugin: Pick<Plugin, 'logError' | 'logWarn' | 'logInfo' | 'publishMessage'>;

const plugin: Plugin = {
  setInterval: (handler, timeout) => setInterval(handler, timeout),
  setTimeout: (handler, timeout) => setTimeout(handler, timeout),
  clearInterval: (handle) => clearInterval(handle),
  logError: (message) => AndroidPlugin.logError(message),
  logWarn: (message) => AndroidPlugin.logWarn(message),
  logInfo: (message) => AndroidPlugin.logInfo(message),
  publishMessage: (key, data) => AndroidPlugin.publishMessage(key, data),
};

// The app's native side reaches the plant by these names; `Plugin` becomes global with the plant.
Object.assign(globalThis, { CorvaneWendrel: { App }, app: new App(plugin) });
