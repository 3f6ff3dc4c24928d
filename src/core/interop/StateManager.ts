import { DomUtils } from '#core/utils/DomUtils.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { StateManagerBase } from './StateManagerBase.ts';

const CHANGE_EVENT = 'OnDictionaryValueChanged';

/** The station puts attributes on the events that it raises. */
interface StationEvent extends Event {
  getAttribute(name: string, flags: number): string;
}

/** The page's one access to the station's dictionaries; it also tells of their changes. */
export class CoreStateManager extends StateManagerBase {
  constructor() {
    super();
    const page = SorvikUtils.getPage();
    if (!page) return;
    DomUtils.compatAddEventListener(page, CHANGE_EVENT, (event) => {
      const attribute = (name: string) => (event as StationEvent).getAttribute(`${CHANGE_EVENT}_${name}`, 0);
      this.onstatechanged([attribute('ItemName'), attribute('ItemValue')]);
    });
  }
}
