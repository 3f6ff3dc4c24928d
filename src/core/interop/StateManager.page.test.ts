import { expect, test, vi } from 'vitest';
import { addStationPageElements, raiseStationElementEvent } from '#hosts/station/pageElements.ts';
import { CoreStateManager } from './StateManager.ts';

test('the station tells of dictionary changes, once for each', () => {
  const { page } = addStationPageElements();
  const changed = vi.spyOn(CoreStateManager.prototype, 'onstatechanged');
  expect(CoreStateManager.getInstance()).toBe(CoreStateManager.getInstance());
  raiseStationElementEvent(page, 'OnDictionaryValueChanged', {
    OnDictionaryValueChanged_ItemName: 'pane',
    OnDictionaryValueChanged_ItemValue: 'true',
  });
  expect(changed.mock.calls).toEqual([[['pane', 'true']]]);
});
