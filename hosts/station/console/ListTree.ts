import type { SafeArray } from '#core/interop/StationHost.ts';
import { raiseStationElementEvent } from '#hosts/station/pageElements.ts';
import { safeArray } from '#hosts/station/SafeArrayDouble.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import type { Asset } from '#services/wire/generated/PointData.js';

const EQUIPMENT_TYPE = 5;
const BINDINGS =
  'kyvListTreeSearch: searchValue, kyvListTreeSelectList: selectedList, kyvListTreeSelected: selectedListItemFullNames';

/** Puts the station's list tree in its place beside the display. */
export function addListTree(element: HTMLElement, server: MessageBus): void {
  const tree = new ListTree(element, new PointDataService(server));
  element.dataset.bind = BINDINGS;
  Object.assign(element, { Binding: { DataObjects: { Item: () => tree } } });
}

/** All equipment, to tick what belongs to a list. It has the members that a page reads and writes. */
class ListTree {
  private filter = "RemoteType = 5 and (EquipmentFilter like '%%')";
  private selection = '';
  private readonly boxes = new Map<string, HTMLInputElement>();

  constructor(
    private readonly element: HTMLElement,
    private readonly points: PointDataService,
  ) {
    element.replaceChildren();
    element.role = 'group';
    element.ariaLabel = 'Equipment';
    // From this call on, the page takes what the tree reports for the operator's choice.
    element.addEventListener('click', () => this.page.pinPaneViewModel?.select(), true);
    element.addEventListener('change', () => this.report());
    this.select();
  }

  get AuxFilter(): string {
    return this.filter;
  }

  set AuxFilter(filter: string) {
    this.filter = filter;
    this.search();
  }

  get SelectionListString(): string {
    return this.selection;
  }

  /** The name of a list, or full names of equipment. */
  set SelectionListString(selection: string) {
    this.selection = selection;
    this.select();
  }

  get SelectedRowData(): SafeArray {
    const ticked = [...this.boxes].filter(([, { checked }]) => checked);
    return safeArray([
      ...['TagName', 'FullName', 'RemoteType'],
      ...ticked.flatMap(([tagName, { value }]) => [tagName, value, EQUIPMENT_TYPE]),
    ]);
  }

  private get page(): { pinPaneViewModel?: { select(): void } } {
    return this.element.ownerDocument.defaultView as never;
  }

  /** The server knows what is in a list, and takes a while to say so. What is ticked meanwhile would be lost. */
  private select(): void {
    const { selection } = this;
    this.element.inert = true;
    this.points.getAssetModel().subscribe(({ assets, lists }) => {
      if (selection !== this.selection) return;
      this.element.inert = false;
      for (const asset of assets?.children ?? []) this.offer(asset);
      this.search();
      const list = lists?.children.find(({ name }) => name === selection);
      const chosen = new Set(list ? list.children.map(({ name }) => name) : selection.split(';'));
      for (const [tagName, box] of this.boxes) box.checked = chosen.has(tagName) || chosen.has(box.value);
      this.report();
    });
  }

  /** Leaves what the filter names. */
  private search(): void {
    const [, text = ''] = /EquipmentFilter like '%(.*)%'/.exec(this.filter) ?? [];
    const searched = text.replaceAll("''", "'").toLowerCase();
    for (const { labels } of this.boxes.values()) {
      for (const label of labels ?? []) {
        const isFound = label.textContent?.toLowerCase().includes(searched);
        label.style.display = isFound ? 'block' : 'none';
      }
    }
  }

  private offer({ description: asset, children }: Asset): void {
    for (const { name, description } of children) {
      if (this.boxes.has(name)) continue;
      const { ownerDocument: document } = this.element;
      const box = Object.assign(document.createElement('input'), {
        type: 'checkbox',
        value: `${asset}/${description}`,
      });
      const label = document.createElement('label');
      label.append(box, ` ${description}`);
      this.element.append(label);
      this.boxes.set(name, box);
    }
  }

  private report(): void {
    raiseStationElementEvent(this.element, 'onupdate', {});
  }
}
