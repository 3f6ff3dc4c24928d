import { askStation } from '#core/interop/askStation.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { encodeName } from '#pelori/page/PageUrl.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';

export class NavigationProvider {
  /** Leaves the page. The station decides itself where it shows what it is asked for. */
  static onExternalNavigation(url: string): void {
    if (!sorvikEnvironmentExists()) window.location.assign(url);
    else askStation('ExecuteOperatorCommand', (station) => station.executeOperatorCommand(url));
  }

  /** Gives a view that was reached inside the page its own entry in the browser's history. */
  static onIntervalNavigation({ point, view }: { point?: string | null; view?: string | null }): void {
    if (!EquipmentAppOptions.pushState || sorvikEnvironmentExists() || point == null) return;
    const path = `${EquipmentAppOptions.baseUrl}/${Constants.URL_SEGMENT_POINT}/${encodeURIComponent(point)}`;
    const query = view ? `?${Constants.URL_PARAM_VIEW}=${encodeName(view)}` : '';
    history.pushState(null, '', path + query);
  }

  /**
   * What the entry of the browser's history shows, for when the page is loaded anew or the operator comes back. Its address
   * doesn't tell all: it names no parameter, and stays while the operator goes from asset to asset.
   */
  static get shownContext(): InputContext | null {
    return sorvikEnvironmentExists() ? null : (history.state?.shownContext ?? null);
  }

  static set shownContext(shownContext: InputContext | null) {
    if (!EquipmentAppOptions.pushState || sorvikEnvironmentExists()) return;
    history.replaceState(JSON.parse(JSON.stringify({ shownContext })), '');
  }
}
