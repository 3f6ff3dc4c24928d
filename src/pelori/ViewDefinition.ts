/** How a table is sorted: a column's name and "ascending" or "descending". */
export class SortDefinition {
  constructor(
    readonly name: string,
    readonly direction: string,
  ) {}
}
