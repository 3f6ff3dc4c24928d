/*
 * Runs the page's application against a small bound document and records, in order, which table
 * methods it calls. The connection changes and the command travel over the shared bus, as the
 * app's own subscriptions expect, and the bound elements show the resulting state. The order
 * matters: the table is stubbed before run, so that startup is recorded too.
 */
import { expect, test, vi } from 'vitest';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { ServerDataProxy } from '#pelori/data/ServerDataProxy.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { ScadaControlApp } from './ScadaControlApp.ts';

test('the table is given up while the server is unavailable, and at the end', () => {
  // The mobile app's data are ready at once.
  EquipmentAppOptions.serverDataPlugin = true;
  const steps: string[] = [];
  document.body.innerHTML = '<p data-bind="text: isInDegradedMode"></p><b data-bind="text: table.title"></b>';
  const app = new ScadaControlApp({ type: 'tabular', name: 'RTU_TABLE', label: 'Controllers' });
  const { table } = app.rootViewModel;
  for (const step of ['clearTable', 'reopenTable', 'dispose'] as const) {
    vi.spyOn(table, step).mockImplementation(() => void steps.push(step));
  }
  // Set before run, so startup takes the degraded branch and clears the table instead of reopening
  // it.
  app.rootViewModel.isInDegradedMode(true);
  app.run();
  // splice(0) also empties the list, so the last expectation sees only the steps after startup.
  expect(steps.splice(0)).toEqual(['clearTable']);
  expect(document.querySelector('b')?.textContent).toBe('Controllers');
  expect(document.querySelector('p')?.textContent).toBe('true');

  const connect = (connected: boolean, caller = ServerDataProvider.proxy()) =>
    bus.publish(ServerDataProvider.EVENT_CONNECTIONCHANGED, { connected, caller });
  // A change that names another proxy as its caller leaves the mode alone.
  connect(true, {} as ServerDataProxy);
  expect(document.querySelector('p')?.textContent).toBe('true');
  connect(true);
  expect(document.querySelector('p')?.textContent).toBe('false');

  const write = vi.spyOn(ServerDataProvider.proxy(), 'writePointData').mockReturnValue();
  bus.publish(Constants.TOPIC_COMMAND_CUSTOM, {
    source: { dataRefPoint: 'RTU1', dataRefParam: 'START' },
    parameters: { customAction: Constants.TOPIC_CUSTOM_COMMAND_WRITEVALUE, value: 5 },
  });
  expect(write, 'writes the dates that are chosen in the table').toHaveBeenCalledOnce();

  connect(false);
  window.dispatchEvent(new Event('pagehide'));
  expect(steps).toEqual(['reopenTable', 'clearTable', 'dispose']);
});
