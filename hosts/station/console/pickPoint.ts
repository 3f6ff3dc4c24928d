/*
 * Fills a popup with one button for each matching entry of the server's asset model, and turns a
 * click into an event on the window's page. The tree is flattened first, then split by whether an
 * entry has children.
 */
import { PointDataService } from '#services/services/PointDataService.ts';
import type { Asset } from '#services/wire/generated/PointData.js';
import { Popup } from './Popup.ts';
import type { Station } from './Station.ts';
import type { StationWindow } from './StationWindow.ts';

const TAG_NAME = 6318;

/** Lets the operator pick an asset or an equipment; the page hears of every one that is picked. */
export function pickPoint(station: Station, window: StationWindow, kind: 'assets' | 'equipment'): void {
  const choices = document.createElement('div');
  choices.className = 'choices';
  const popup = new Popup(kind === 'assets' ? 'Choose an asset' : 'Choose a point', choices);
  new PointDataService(station.server).getAssetModel().subscribe(({ assets }) => {
    // An entry with children counts as an asset and one without as equipment, whatever its name
    // says.
    for (const { name, description } of flatten(assets).filter(({ children }) =>
      kind === 'assets' ? children.length > 0 : children.length === 0,
    )) {
      const choice = Object.assign(document.createElement('button'), { textContent: description || name });
      choice.addEventListener('click', () => {
        // The list of equipment stays open, so several points can be picked in turn.
        if (kind === 'assets') popup.close();
        window.raiseOnPage('onUserObjectNotify', {
          detail: JSON.stringify({ id: TAG_NAME, parameter: name }),
          OnUserObjectNotify_ID: TAG_NAME,
          OnUserObjectNotify_Param: name,
        });
      });
      choices.append(choice);
    }
  });
}

/**
 * Puts a parent before its children, depth first; null gives an empty list.
 */
function flatten(asset: Asset | null): Asset[] {
  return asset ? [asset, ...asset.children.flatMap(flatten)] : [];
}
