import ko from 'knockout';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { SelectionChangedMessage } from '#pelori/tables/PaginationViewModel.ts';
import { PinTreeViewModel } from './HeaderLinkViewModels.ts';

/** The station's element that hosts its asset tree. */
interface StationTable extends Element {
  SelectedRowIndex: number;
  /** The first row in view. */
  ViewPosn: number;
  Fields: { Item(name: string): { GetValue(row: number): string } };
}

/** The header's asset drop-down. The station's own trees report here, too, through the page's `treeViewModel`. */
export class TreeViewModel {
  /** Tag name of what was last chosen in one of the station's trees. */
  readonly selectedItem = ko.observable<string>();
  readonly assetName = ko.observable<string>(Constants.LABEL_ALL_ASSETS);
  readonly visible = ko.observable(true);
  /** Whether a click opens the drop-down. */
  readonly enabled = ko.observable(true);
  readonly pinButton = new PinTreeViewModel();

  constructor() {
    Object.assign(globalThis, { treeViewModel: this });
    this.pinButton.setTooltip(StringTable.translateString('chooseList'));
    // The station alone has the tree in which equipment is ticked.
    this.pinButton.visible(sorvikEnvironmentExists());
    bus.subscribe(Constants.TOPIC_COMMAND_PINTREE, () => this.visible(!this.visible.peek()));
  }

  /** For a click on a row of a station's tree. */
  select(_data: unknown, event: Event): void {
    const table = (event.target as Element).closest<StationTable>('.kyv\\.table');
    if (!table) {
      log.error`TreeViewModel::select | The click is in no table`;
      return;
    }
    const { SelectedRowIndex, ViewPosn } = table;
    const row = SelectedRowIndex - ViewPosn;
    let selectedItem: string;
    try {
      selectedItem = table.Fields.Item('TagName').GetValue(row);
    } catch (error) {
      const position = `row ${row}, SelectedRowIndex ${SelectedRowIndex}, ViewPosn ${ViewPosn}`;
      PeloriFunctionalLogger.exception(error, `TreeViewModel::select | ${position}`);
      return;
    }
    // The root of the lists has no display.
    if (selectedItem === Constants.POINT_LISTS) return;
    this.selectedItem(selectedItem);
    bus.publish(Constants.EVENT_SELECTION_CHANGED, {
      caller: this,
      selectedItem,
    } satisfies SelectionChangedMessage);
  }

  /** The station's trees call it by this name, and fail without it. */
  onselectionchanged(_selectedItem: unknown): void {}

  mouseEnter(_data: unknown, { target }: Event): void {
    const label = target as Element;
    if (label.innerHTML) label.classList.add('treeNodeLabelHover');
  }

  mouseLeave(_data: unknown, { target }: Event): void {
    (target as Element).classList.remove('treeNodeLabelHover');
  }
}
