import ko from 'knockout';
import { expect, test } from 'vitest';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { ServerDataProxy } from '#pelori/data/ServerDataProxy.ts';
import { bus } from '#pelori/page/Bus.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { ScadaControlApp } from './ScadaControlApp.ts';

test('the table is given up while the server is unavailable, and at the end', () => {
  // The mobile app's data are ready at once.
  EquipmentAppOptions.serverDataPlugin = true;
  const steps: string[] = [];
  const step = (name: string) => () => void steps.push(name);
  const table = { clearTable: step('clear'), reopenTable: step('reopen'), dispose: step('dispose') };
  const root = { isInDegradedMode: ko.observable(true), table };
  document.body.innerHTML = '<p data-bind="text: isInDegradedMode"></p>';

  new ScadaControlApp(root).run();
  expect(steps.splice(0)).toEqual(['clear']);
  expect(document.body.textContent).toBe('true');

  const connect = (connected: boolean, caller = ServerDataProvider.proxy()) =>
    bus.publish(ServerDataProvider.EVENT_CONNECTIONCHANGED, { connected, caller });
  connect(true, {} as ServerDataProxy);
  expect(document.body.textContent).toBe('true');
  connect(true);
  expect(document.body.textContent).toBe('false');
  connect(false);
  window.dispatchEvent(new Event('pagehide'));
  expect(steps).toEqual(['reopen', 'clear', 'dispose']);
});
