import { expect, test } from 'vitest';
import { SignalBase } from './SignalBase.ts';

test('a listener learns which of its signals was raised, and hears no other model', () => {
  const legend = new SignalBase();
  const traces = new SignalBase();
  const calls: unknown[][] = [];
  legend.signalChanged('visible', false);
  legend.addSignalListener(['visible', '', 'position'], (...args: unknown[]) => calls.push(args));
  legend.addSignalListener('position', () => calls.push(['once']), null, 1, true);
  legend.addSignalListener(null, () => calls.push(['nothing']));
  traces.signalChanged('visible', true);
  legend.signalChanged('visible', true);
  legend.signalChanged('position', null, 'top');
  legend.signalChanged('position');
  legend.signalChanged('');
  expect(calls).toEqual([['visible', true], ['once'], ['position', null, 'top'], ['position']]);
});
