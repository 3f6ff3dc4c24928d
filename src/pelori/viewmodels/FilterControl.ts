import ko from 'knockout';
import { StringTable } from '#pelori/StringTable.ts';

/** The header's filter drop-down. */
export class FilterControlViewModel {
  readonly visible = ko.observable(true);
  readonly enabled = ko.observable(true);
  readonly currentFilterText = ko.pureComputed(() => StringTable.translateString('allequipment'));

  removeAllFilterParts(): void {}
}
