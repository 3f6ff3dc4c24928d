import { StationAutomation } from '#core/interop/StationAutomation.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { encodeName } from '#pelori/page/PageUrl.ts';

export class NavigationProvider {
  /** Leaves the page. The station decides itself where it shows what it is asked for. */
  static onExternalNavigation(url: string): void {
    if (sorvikEnvironmentExists()) StationAutomation.executeOperatorCommand(url);
    else window.location.assign(url);
  }

  /** Gives a view that was reached inside the page its own entry in the browser's history. */
  static onIntervalNavigation({ point, view }: { point?: string | null; view?: string | null }): void {
    if (!EquipmentAppOptions.pushState || sorvikEnvironmentExists() || point == null) return;
    const path = `${EquipmentAppOptions.baseUrl}/${Constants.URL_SEGMENT_POINT}/${encodeURIComponent(point)}`;
    const query = view ? `?${Constants.URL_PARAM_VIEW}=${encodeName(view)}` : '';
    history.pushState(null, '', path + query);
  }
}
