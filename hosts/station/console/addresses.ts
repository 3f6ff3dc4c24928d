/** Where the station finds its displays. */
export const DISPLAYS = '/station/console/';
export const EQUIPMENT_PAGE = 'sysEquipment.htm';
const LOAD_ID = 'kyvPageLoadId';
const HISTORY_KEY = 'kyvhistoryentryid';

/** The address of a display as an operator, a link or a page names it. */
export function resolveDisplay(name: string): URL {
  const [, path = '', query = ''] = /^([^?]*)(.*)$/.exec(name.trim().replaceAll('\\', '/')) ?? [];
  return new URL((/[/.]/.test(path) ? path : `${path}.htm`) + query, location.origin + DISPLAYS);
}

/** In lower case. */
export function fileOf({ pathname }: URL): string {
  return pathname.slice(pathname.lastIndexOf('/') + 1).toLowerCase();
}

/** The station tells two loads of one page apart by an id in their addresses. */
export function withLoadId(address: URL, id: number): URL {
  const url = new URL(address);
  url.searchParams.delete(LOAD_ID.toLowerCase());
  url.searchParams.set(LOAD_ID, String(id));
  return url;
}

/** Where a page keeps the state that goes with its history entry. */
export function historyKeyOf(address: URL): string | null {
  return address.searchParams.get(HISTORY_KEY);
}

/** Whether two addresses lead to one display: the first may say less about it. */
export function isDisplayIn(one: URL, other: URL): boolean {
  const parameters = new URLSearchParams(other.search.toLowerCase());
  return (
    fileOf(one) === fileOf(other) &&
    [...new URLSearchParams(one.search.toLowerCase())].every(
      ([name, value]) => parameters.get(name) === value,
    )
  );
}
