import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { bus } from '#pelori/page/Bus.ts';
import { CommandConfig } from './CommandConfig.ts';
import { publishCommand } from './publishCommand.ts';

let station: StationDouble;
beforeEach(() => {
  station = new StationDouble();
});
afterEach(() => station.remove());

test.each([
  { name: 'for everybody, in a browser', published: true },
  { name: 'without an action', action: null, published: false },
  { name: 'disabled', enabled: false, published: false },
  { name: 'for a level, in a browser', securityLevel: 1, published: false },
  { name: 'for the level of the operator', securityLevel: 3, operatorLevel: 3, published: true },
  { name: 'above the level of the operator', securityLevel: 3, operatorLevel: 2, published: false },
  {
    name: 'for a level that may change',
    securityLevel: ko.observable(3),
    operatorLevel: 2,
    published: false,
  },
])('a command $name', ({ published, operatorLevel, ...fields }) => {
  if (operatorLevel != null) {
    station.host.SecurityLevel = operatorLevel;
    station.install();
  }
  const command = Object.assign(new CommandConfig(), { action: 'command.Test' }, fields);
  const listener = vi.fn();
  const subscription = bus.subscribe('command.Test', listener);
  expect(publishCommand({ command, parameters: { point: 'PUMP' } })).toBe(!published);
  subscription.dispose();
  expect(listener.mock.calls).toEqual(published ? [[{ command, bindingParameters: { point: 'PUMP' } }]] : []);
});
