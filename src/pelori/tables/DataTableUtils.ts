import ko from 'knockout';
import { SortDefinition } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { attempt } from '#pelori/page/logFault.ts';
import { StringTable } from '#pelori/page/StringTable.ts';

/** Column index and direction, in the widget's words. */
type WidgetSort = [column: number, direction: string];

/** A table that the widget draws. */
export interface DataTable {
  /** Index of the first row shown. */
  firstRow: number;
  /** A sort entry may hold more than the column and the direction. */
  readonly sorting: readonly (readonly [...WidgetSort, ...unknown[]])[];
}

export interface DataTableOptions {
  rowsPerPage: number;
  rowsPerPageChoices: number[];
  /** Index of the first row shown. */
  firstRow: number;
  autoColumnWidths: boolean;
  themed: boolean;
  sorting: boolean;
  filtering: boolean;
  processingIndicator: boolean;
  serverSide: boolean;
  /** The widget wants an address, though every page of rows comes through `serverData`. */
  source: string;
  /** What stands below the table, in this order; `lockTable` is an empty element of that class. */
  footer: ('processing' | 'rowsPerPage' | 'pager' | 'lockTable')[];
  pager: 'fullNumbers';
  texts: {
    emptyTable: string;
    processing: string;
    zeroRecords: string;
    /** "#{CHOOSER}" stands for the chooser. */
    rowsPerPage: string;
    pager: { first: string; last: string; next: string; previous: string };
  };
}

export type DataTableRequest = readonly { name: string; value: unknown }[];

export interface DataTableResponse {
  sEcho: unknown;
  iTotalRecords: number;
  iTotalDisplayRecords: number;
  aaData: (readonly CellViewModel[])[];
}

interface CellViewModel {
  VIEW_TEMPLATE_NAME: string;
}

/** What the widget's table needs of its view model. */
export interface TabularViewModel {
  tableId: string | null;
  isLoadingData(): boolean;
  /** Also after a page was refused. */
  isOutdated(): boolean;
  _columnIndexToName(index: number): string | null | undefined;
  requestServerData(scrollOffset: number, scrollWindowSize: number, sort?: SortDefinition): void;
  getVisibleColumnDefinition(): readonly { originalIndex: number }[];
  totalRows(): number;
  scrollOffset(): number;
  scrollWindowSizeDesired(): number;
  rowViewModels(): readonly { cellViewModels(): readonly CellViewModel[] }[];
}

type OnComplete = (response: DataTableResponse) => void;

/**
 * Adapts a paged data-table widget, which asks for each page of rows, to a tabular view model.
 * No page of this repository uses it.
 */
export class DataTableUtils {
  static readonly DT_SORT_ASCENDING = 'asc';
  static readonly DT_SORT_DESCENDING = 'desc';

  /** What the widget still waits for, by table: a page is asked for when the one before has come, or was refused. */
  private static readonly turns = new WeakMap<TabularViewModel, (() => void)[]>();

  /** Finds the table that the widget draws in an element; set by whoever brings the widget. */
  static findTable: (element: Element) => DataTable | undefined = () => undefined;

  static getDefaultOptions(): DataTableOptions {
    const text = StringTable.translateString;
    const blank = '\u00a0';
    return {
      rowsPerPage: 15,
      rowsPerPageChoices: [10, 15, 20, 50],
      firstRow: 0,
      autoColumnWidths: false,
      themed: true,
      sorting: true,
      filtering: true,
      processingIndicator: true,
      serverSide: true,
      source: 'notUsed',
      footer: ['processing', 'rowsPerPage', 'pager', 'lockTable'],
      pager: 'fullNumbers',
      texts: {
        emptyTable: text('emptytable'),
        processing: text('processing'),
        zeroRecords: text('zerorecords'),
        rowsPerPage: `${text('display')} #{CHOOSER} ${text('items')}`,
        pager: { first: blank, last: blank, next: blank, previous: blank },
      },
    };
  }

  static getKeyParamTableOptions(): DataTableOptions {
    return { ...DataTableUtils.getDefaultOptions(), sorting: false, filtering: false };
  }

  static getSummaryTableOptions(): DataTableOptions {
    return DataTableUtils.getDefaultOptions();
  }

  static initSummaryTableOptions(viewModel: TabularViewModel): DataTableOptions {
    const options = DataTableUtils.getSummaryTableOptions();
    const rowsPerPage = viewModel.scrollWindowSizeDesired();
    if (rowsPerPage > 0) {
      options.rowsPerPage = rowsPerPage;
      if (!options.rowsPerPageChoices.includes(rowsPerPage)) options.rowsPerPageChoices.unshift(rowsPerPage);
    }
    options.firstRow = Math.max(viewModel.scrollOffset(), 0);
    return options;
  }

  /** Asks the view model for a page of rows and answers the widget when they have come: each request with its own. */
  static serverData(
    requestData: DataTableRequest,
    viewModel: TabularViewModel,
    element: Element,
    onCompleteCb: OnComplete,
  ): void {
    log.loop`DataTableUtils::serverData | request ${requestData}`;
    const read = (key: string) => DataTableUtils.getValueInServerRequest(requestData, key);
    const column = read('iSortCol_0') as number | undefined;
    const name = column == null ? undefined : viewModel._columnIndexToName(column);
    const direction = DataTableUtils.dtToPeloriDirection(read('sSortDir_0'));
    const sort = name && direction ? new SortDefinition(name, direction) : undefined;

    const turns = DataTableUtils.turns.get(viewModel) ?? [];
    DataTableUtils.turns.set(viewModel, turns);
    const ask = (): void => {
      const goOn = (): void => {
        arrival.dispose();
        turns.shift();
        turns[0]?.();
      };
      // The list of rows says nothing when the next page has as many.
      const arrival = bus.subscribe(Constants.TOPIC_DATA_UPDATE, (tableId) => {
        if (tableId !== viewModel.tableId || viewModel.isLoadingData()) return;
        DataTableUtils.serverDataResponse(read('sEcho'), viewModel, element, onCompleteCb);
        goOn();
      });
      viewModel.requestServerData(read('iDisplayStart') as number, read('iDisplayLength') as number, sort);
      // Deferred: the view model ends its loading before it takes the rows.
      ko.computed({
        read: () => {
          if (viewModel.isOutdated() && !viewModel.isLoadingData()) goOn();
        },
        disposeWhen: () => turns[0] !== ask,
      }).extend({ deferred: true });
    };
    if (turns.push(ask) === 1) ask();
  }

  static serverDataResponse(
    echo: unknown,
    viewModel: TabularViewModel,
    element: Element,
    onCompleteCb: OnComplete,
  ): void {
    log.loop`DataTableUtils::serverDataResponse | Server Data response for echo ${echo}, total rows ${() => viewModel.totalRows()}`;
    const table = DataTableUtils.findTable(element);
    if (table) {
      const firstRow = viewModel.scrollOffset();
      log.loop`DataTableUtils::serverDataResponse | setting iDisplayStart to ${firstRow}`;
      table.firstRow = firstRow;
    }
    onCompleteCb(DataTableUtils.generateDataTablesResponse(echo, viewModel));
  }

  static generateDataTablesResponse(echo: unknown, viewModel: TabularViewModel): DataTableResponse {
    return ko.ignoreDependencies(() => ({
      sEcho: echo,
      iTotalRecords: viewModel.totalRows(),
      iTotalDisplayRecords: viewModel.totalRows(),
      aaData: viewModel.rowViewModels().map((row) => row.cellViewModels()),
    }));
  }

  /** Draws the cells of a new row with their own templates, in place of the row shown at its index. */
  static renderRow(
    row: HTMLTableRowElement,
    data: readonly CellViewModel[],
    index: number,
    element: HTMLTableElement,
    bindingContext: ko.BindingContext,
  ): void {
    for (const cell of [...(element.tBodies[0]?.rows[index]?.cells ?? [])]) ko.removeNode(cell);
    const columns = (bindingContext.$data as TabularViewModel).getVisibleColumnDefinition();
    for (const [i, cell] of [...row.cells].entries()) {
      const viewModel = data[columns[i]?.originalIndex ?? -1];
      if (!viewModel) continue;
      const context = bindingContext.createChildContext(viewModel);
      const { VIEW_TEMPLATE_NAME: template } = viewModel;
      attempt(`DataTableUtils::renderRow | ${template}`, () =>
        ko.renderTemplate(template, context, {}, cell, 'replaceChildren'),
      );
    }
  }

  static getValueInServerRequest(data: DataTableRequest, key: string): unknown {
    return data.find(({ name }) => name === key)?.value;
  }

  static dtToPeloriDirection(direction: unknown): string | null {
    if (direction === DataTableUtils.DT_SORT_ASCENDING) return Constants.TABLE_SORT_ASCENDING;
    return direction === DataTableUtils.DT_SORT_DESCENDING ? Constants.TABLE_SORT_DESCENDING : null;
  }

  static peloriToDtDirection(direction: string): string | null {
    const word = direction.toLowerCase();
    if (word === Constants.TABLE_SORT_ASCENDING) return DataTableUtils.DT_SORT_ASCENDING;
    return word === Constants.TABLE_SORT_DESCENDING ? DataTableUtils.DT_SORT_DESCENDING : null;
  }

  static getPageNumber(rowIndex: number, windowSize: number): number {
    return windowSize > 0 ? Math.floor(rowIndex / windowSize) : 0;
  }

  /** Whether a table sorts by anything but `newSort`, which holds one pair of column index and direction. */
  static hasSortChanged(table: DataTable, newSort: readonly WidgetSort[]): boolean {
    const sort = table.sorting.slice(0, 1).map((entry) => entry.slice(0, 2));
    return JSON.stringify(sort) !== JSON.stringify(newSort);
  }
}
