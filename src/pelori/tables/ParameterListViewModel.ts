import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { ColumnDefinition, type PagePart, Utils } from '#pelori/data/ViewDefinition.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { toJson } from '#pelori/page/PostboxMessages.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { disposeCells, hideCell, updateCells } from './RowViewModel.ts';
import { TabularViewModelBase } from './TabularViewModelBase.ts';

const PART_TYPE = 'parameters';

/** One line of a parameter list. It shows no value until the next update. */
export class ParameterViewModel {
  readonly paramValue: CellViewModel;

  /** @param keptValue the element of the line that stood here before, when it is of the same type */
  constructor(
    readonly paramName: ColumnDefinition,
    keptValue?: CellViewModel,
  ) {
    // A kept element still has the label and units of another parameter.
    this.paramValue = CellViewModelSelector.createViewModel(paramName.elementType, paramName, keptValue);
    hideCell(this.paramValue);
  }
}

/** The parameters of one point, one line each: the columns of a server table with a single row. */
export class ParameterListViewModel extends TabularViewModelBase {
  /** The part that the section was last built from. */
  tableDefinition: PagePart | null = null;
  /** Empty until the first values come. */
  readonly parameters = ko.observableArray<ParameterViewModel>();
  /** A hint for the layout. */
  height = '';
  /** Number of layout columns that the section takes. */
  columnSpan = 0;

  override initialise(tableDefinition: PagePart | null, stateMap?: StateMap | null): void {
    if (!tableDefinition) {
      log.error`ParameterListViewModel::initialise | table definition is null`;
      return;
    }
    this.scrollOffset(0);
    this._scrollWindowSizeDesired(1);
    this.takeDefinition(tableDefinition);
    this.setVisible(this.isToBeVisible(stateMap));
  }

  override canUpdateDefinition(newDefinition: PagePart): boolean {
    return newDefinition.type === PART_TYPE;
  }

  override updateDefinition(tableDefinition: PagePart, stateMap?: StateMap | null): void {
    this.destroyCursor();
    this.takeDefinition(tableDefinition);
    const isVisible = this.isToBeVisible(stateMap);
    if (isVisible !== this.isVisible.peek()) this.setVisible(isVisible);
    else if (isVisible) this.requestServerData();
  }

  override destroy(): void {
    this.destroyCursor();
    this.removeParameters();
  }

  override saveState(stateMap: StateMap): void {
    stateMap[Utils.getTableKey(this.context)] = { visible: this.isVisible.peek() };
  }

  override requestServerData(_offset?: number | null, windowSize?: number | null): void {
    // There is nothing to ask for without parameters.
    if (this.columnDefinition.length > 0) this.requestServerDataBase(0, windowSize ?? 1);
  }

  override onDataUpdate(update: UpdateInfo): void {
    this.whenCellsReady(() => {
      if (this.parameters.peek().length === 0) {
        this.parameters(this.columnDefinition.map((column) => new ParameterViewModel(column)));
      }
      const elements = this.parameters.peek().map(({ paramValue }) => paramValue);
      const context: NavigationContext = {
        type: Constants.NAV_CONTEXT_PARAMETER_TABLE,
        tableContext: this.context,
        rowIndex: 0,
      };
      const row = update.rows?.[0];
      if (row?.cells) updateCells(elements, row.cells, context, ConvUtil.toBool(row.completeData));
      // The last values of a point that is gone must not pass for live ones.
      else if (!row && ConvUtil.toNumber(update.totalRows, null) === 0) {
        elements.forEach(hideCell);
      }
    });
  }

  private takeDefinition(part: PagePart): void {
    this.title(ConvUtil.toString(part.label));
    this.totalRows(ConvUtil.toNumber(part.totalRows));
    this.tableId = ConvUtil.toString(part.name, null);
    this.context = part.context ?? null;
    this.isExpandable(ConvUtil.toBool(part.isExpandable, true));
    this.height = ConvUtil.toString(part.height);
    this.columnSpan = ConvUtil.toNumber(part.columnSpan);
    this.tableDefinition = part;
    if (!Array.isArray(part.columnDefinition)) {
      log.error`ParameterListViewModel::update | table definition is invalid ${() => toJson(part)}`;
    }
    const records = Array.isArray(part.columnDefinition) ? part.columnDefinition : [];
    this.cellsReady = false;
    this.columnDefinition = records.map((record) => new ColumnDefinition(record));
    this.titleInfo(`(${records.length})`);
    this.keepParameters();
  }

  /** Elements of the same types in the same order go on with the new parameters; otherwise all are made anew. */
  private keepParameters(): void {
    const previous = this.parameters.peek();
    const canKeep =
      previous.length === this.columnDefinition.length &&
      previous.every(
        ({ paramName }, index) => paramName.elementType === this.columnDefinition[index]?.elementType,
      );
    if (!canKeep) this.removeParameters();
    else if (previous.length > 0) {
      this.parameters(
        this.columnDefinition.map(
          (column, index) => new ParameterViewModel(column, previous[index]?.paramValue),
        ),
      );
    }
  }

  private removeParameters(): void {
    disposeCells(this.parameters.removeAll().map(({ paramValue }) => paramValue));
  }

  private isToBeVisible(stateMap?: StateMap | null): boolean {
    if (!this.isExpandable.peek()) return true;
    const saved = stateMap?.[Utils.getTableKey(this.context)] as { visible?: unknown } | undefined;
    return ConvUtil.toBool(saved ? saved.visible : this.tableDefinition?.expanded);
  }
}
