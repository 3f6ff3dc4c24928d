import ko from 'knockout';
import type { DisplayLinksView } from '#pelori/displays/displaylinks/DisplayLinksApp.ts';
import { StringTable } from '#pelori/StringTable.ts';

/** The display links of the plant. Until there are lists of them, that is the plant's title. */
export class DisplayLinksViewModel implements DisplayLinksView {
  readonly isInDegradedMode = ko.observable(false);
  readonly currentTitle = ko.observable('');

  initialise(): void {}

  loadFavourites(): void {}

  setDisplayLinks(displayLinksJson: string): void {
    const { Title } = JSON.parse(displayLinksJson) as { Title?: string | null };
    this.currentTitle(Title ?? StringTable.translateString('myplant'));
  }

  setDefaultPlantTitle(): void {
    this.currentTitle(StringTable.translateString('myplant'));
  }

  clearView(): void {
    this.currentTitle('');
  }

  switchAsset(): void {}

  operatorChanged(): void {}

  transitionComplete(): void {}
}
