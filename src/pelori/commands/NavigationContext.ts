/** Where a navigation started; each origin sets the members that it knows. */
export interface NavigationContext {
  /** One of the `NAV_CONTEXT_` constants. */
  type: string;
  viewContext?: unknown;
  tableContext?: unknown;
  tableCursorId?: string | null;
  tableUpdateId?: number | null;
  tableTitle?: string;
  /** The row in the table, or the entry in the whole list. */
  rowIndex?: number;
  listId?: string;
}
