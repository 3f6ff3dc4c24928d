import ko, { type MaybeObservable } from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { readMember } from '#pelori/elements/shownParameter.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { encodeName } from '#pelori/page/PageUrl.ts';
import { PathUtils } from '#pelori/page/PathUtils.ts';

const EQUIPMENT_PAGE = 'sysEquipment.htm';

/** What the station's mouse buttons do with a link to equipment, besides following it. */
export class LinkBinding {
  static readonly MIDDLE_CLICK = 2;
  static readonly RIGHT_CLICK = 3;

  static init(
    element: Element,
    valueAccessor: () => { data: MaybeObservable<PointParamViewModel | null> },
  ): void {
    const { data } = valueAccessor();
    listenWhileBound<MouseEvent>(element, 'mousedown', (event) => {
      const parameter = ko.unwrap(data);
      if (!parameter) return;
      const { source, command } = parameter;
      const point = readMember(source, 'dataRefPoint');
      const title = String(readMember(source, 'value') ?? '');
      switch (event.button + 1) {
        case LinkBinding.MIDDLE_CLICK: {
          event.preventDefault();
          const page = PathUtils.findFile(EQUIPMENT_PAGE);
          if (!page) return;
          const url = `${page}?${Constants.URL_PARAM_EQUIP_POINT}=${encodeName(point)}`;
          askStation('CreateTab', (station) => station.createTab(url, title, point));
          break;
        }
        case LinkBinding.RIGHT_CLICK:
          // The commands of the station's context menu are about this point.
          bus.publish(Constants.EVENT_CURRENT_EQUIPPOINT_CHANGED, {
            equippoint: point,
            equippointtitle: title,
            command,
          });
      }
    });
  }
}
