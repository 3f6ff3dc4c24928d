import { expect, test } from 'vitest';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { FrameViewModel } from './FrameViewModel.ts';

function frameOf(url: string | undefined, viewContext: object | null, stateMap?: StateMap): FrameViewModel {
  const frame = new FrameViewModel();
  frame.initialise({ type: 'frame', url }, stateMap, viewContext);
  return frame;
}

const inputContext = { point: 'P 1', param: 'PV', view: 'trend', tagNames: ['A'], level: 3 };

test.each([
  {
    name: 'the navigation',
    url: 'http://plant/page?mode&unit=%C2%B0C%20a#top',
    address: 'http://plant/page?mode&unit=%C2%B0C%20a&CurrentPoint=P%201&CurrentParameter=PV&view=trend#top',
  },
  {
    name: 'the navigation in place of its own point',
    url: 'http://plant/page?CurrentPoint=Old&view=x',
    address: 'http://plant/page?CurrentPoint=P%201&CurrentParameter=PV&view=trend',
  },
  { name: 'nothing without an address', url: undefined, address: '' },
])('a frame is told of $name', ({ url, address }) => {
  expect(frameOf(url, { pointName: 'P 1', inputContext }).url()).toBe(address);
});

test('a frame that is found again shows what it showed', () => {
  const state: StateMap = {};
  frameOf('http://plant/', { pointName: 'P1', inputContext: { point: 'P1', param: 'PV' } }).saveState(state);
  frameOf('http://plant/', { inputContext }).saveState(state);
  expect(Object.keys(state)).toEqual(['frameP1']);
  const restored = frameOf('http://plant/', { pointName: 'P1', inputContext: { point: 'P1' } }, state);
  expect(restored.url()).toBe('http://plant/?CurrentPoint=P1&CurrentParameter=PV');
});

test('no script runs in the name of a frame', () => {
  expect(() => frameOf('javascript:alert(1)', null)).toThrow();
});
