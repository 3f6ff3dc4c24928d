import ko, { type AllBindings, type BindingContext, type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { log } from '#pelori/page/log.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** A member of the cell's view model, or the names on the way to one further down. */
type MemberPath = string | string[];

interface TableCellConfig {
  table?: MaybeObservable<{
    rowViewModels: MaybeObservable<{ cellViewModels: MaybeObservable<object[]> }[]>;
  }>;
  /** Positions from 0. */
  row?: MaybeObservable<number>;
  cell?: MaybeObservable<number>;
  /** What each handler gets, by the handler's name. */
  binding?: MaybeObservable<Record<string, MemberPath>>;
}

/** The elements that show a cell, or have shown one. */
const filled = new WeakSet<Element>();

/** Shows one cell of a table outside of it, through any other handlers. */
export class TableCellBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<TableCellConfig>,
    ...context: [AllBindings, unknown, BindingContext]
  ): void {
    const config = ko.unwrap(valueAccessor());
    const table = ko.unwrap(config.table);
    const row = ko.unwrap(config.row);
    const cell = ko.unwrap(config.cell);
    const binding = ko.unwrap(config.binding);
    // Without the table: a whole view model says nothing in a log.
    const configText = () => JSON.stringify({ table: table && '…', row, cell, binding });
    if (table == null || row == null || cell == null || binding == null) {
      log.error`TableCellBinding::update | Invalid binding config | ${configText()}`;
      return;
    }
    const cellViewModel = ko.unwrap(ko.unwrap(table.rowViewModels)[row]?.cellViewModels)?.[cell];
    // There may be no data yet. Once there was, the handlers have to take back what they show of a row that is gone.
    if (cellViewModel) filled.add(element);
    else if (!filled.has(element)) return;
    for (const [name, path] of Object.entries<MemberPath>(binding)) {
      const handler = ko.bindingHandlers[name];
      if (!handler) {
        log.error`TableCellBinding::update | Ovelko binding ${name} does not exist | config ${configText()}`;
        continue;
      }
      handler.update?.(element, TableCellBinding._buildValueAccessor(cellViewModel, path), ...context);
    }
    forbidEditing(element);
  }

  /** Gives an observable as it is: the handler reads it, and so follows it. */
  private static _buildValueAccessor(
    viewModel: object | undefined,
    propertyOrDescendentProperties: MemberPath | undefined,
  ): () => unknown {
    const names = propertyOrDescendentProperties;
    // Anything else means the view model itself.
    const path = typeof names === 'string' ? [names] : Array.isArray(names) ? names : [];
    return () =>
      path.reduce<unknown>((value, name) => (value as Record<string, unknown> | null)?.[name], viewModel);
  }
}

/** The handlers' `init` never runs, so nobody would hear what is entered. */
function forbidEditing(element: Element): void {
  const quality = Number(element.getAttribute('quality'));
  if (!IpsQualityUtils.isEditable(quality)) return;
  const { IPS_SECURITY_FIELD_MASK, IPS_SECURITY_FIELD_READONLY, IPS_SECURITY_FIELD_OFFSET } = IpsQualityUtils;
  const readOnly = IpsQualityUtils.setBitField(
    quality & ~IPS_SECURITY_FIELD_MASK,
    IPS_SECURITY_FIELD_READONLY,
    IPS_SECURITY_FIELD_OFFSET,
  );
  writeAttribute(element, 'quality', String(readOnly));
}
