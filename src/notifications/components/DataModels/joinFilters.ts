/** Both conditions together; an empty one asks for nothing. */
export function joinFilters(baseFilter: string, tabFilter: string | undefined): string {
  return [baseFilter, tabFilter].filter(Boolean).join(' and ');
}
