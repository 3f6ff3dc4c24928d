/*
 * Runs the reload of a due page on a fake clock, with made-up server answers and a reload that is
 * only counted. Since that reload leaves the page in place, `request` goes on looping after it,
 * and a later entry can be tested too. The tests share the static state of `PageReload`, so each
 * has to bring the loop to rest before the next begins.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { PageReload } from './PageReload.ts';

const reload = vi.spyOn(PageAddress, 'reload').mockReturnValue();
const fetch = vi.spyOn(globalThis, 'fetch');
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

// The listeners sit on the document and outlive the body that each test replaces; once is enough.
beforeAll(() => PageReload.watchEntries());
beforeEach(() => {
  vi.useFakeTimers();
  fetch.mockImplementation(async () => Response.json({}));
  document.body.innerHTML =
    '<input id="value"><input id="switch" type="checkbox"><input id="search" type="search"><dialog open><input id="time"><p id="day">12</p></dialog><p id="limit" contenteditable>100</p>';
});
afterEach(async () => {
  // `request` leaves its loop only when the server has no page. The 90 s outlast an entry's 60 s,
  // so the loop gets to ask, fails and resets `isDue`; otherwise the next test's request would
  // return at once.
  fetch.mockRejectedValue(new Error('The server has gone'));
  await pass(90);
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.clearAllMocks();
});

function type(id: string): HTMLElement {
  const field = document.getElementById(id) as HTMLElement;
  field.focus();
  field.dispatchEvent(new Event(id === 'day' ? 'click' : 'input', { bubbles: true }));
  return field;
}

test.each<{ name: string; id: string; end?: (field: HTMLElement) => void; seconds: number }>([
  { name: 'a minute after the last key', id: 'value', seconds: 60 },
  { name: 'once the text is entered', id: 'value', end: (field) => field.blur(), seconds: 5 },
  { name: 'a minute after the last key in a legend', id: 'limit', seconds: 60 },
  { name: 'once the field has gone', id: 'value', end: (field) => field.remove(), seconds: 5 },
  { name: 'not before the buttons of a dialog', id: 'time', end: (field) => field.blur(), seconds: 60 },
  { name: 'nor at once when a day was chosen there', id: 'day', end: (day) => day.remove(), seconds: 60 },
  { name: 'whatever was switched', id: 'switch', seconds: 0 },
  { name: 'whatever is searched for', id: 'search', seconds: 0 },
])('a page that is due is loaded anew $name', async ({ id, end, seconds }) => {
  type(id);
  await pass(50);
  const field = type(id);
  // Counted from the request, an end at 4.9 s is noticed by the look at 5 s: no reload at 4.5 s,
  // one by 5.5 s. Where the minute counts, it runs from the second typing; from the first, 10 s
  // would be left.
  setTimeout(() => end?.(field), 4900);
  void PageReload.request();
  if (seconds) await pass(seconds - 0.5);
  expect(reload).not.toHaveBeenCalled();
  await pass(1);
  expect(reload).toHaveBeenCalledOnce();
});

test('a text that is begun while the server is asked for its pages counts as well', async () => {
  fetch.mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve(Response.json({})), 2000)),
  );
  void PageReload.request();
  await pass(1);
  const field = type('value');
  await pass(10);
  expect(reload).not.toHaveBeenCalled();
  // The blur at 11 s is noticed within 0.25 s and the answer takes 2 s, so the reload comes before
  // 14 s.
  field.blur();
  await pass(3);
  expect(reload).toHaveBeenCalledOnce();

  const stop = vi.spyOn(window, 'stop').mockReturnValue();
  type('value');
  await pass(30);
  expect([stop.mock.calls.length, reload.mock.calls.length], 'also before the new page comes').toEqual([
    1, 1,
  ]);
  field.blur();
  await pass(3);
  expect(reload).toHaveBeenCalledTimes(2);
});

test('a server that has no page yet keeps this one, but whoever has to sign in gets a new one', async () => {
  for (const status of [404, 500, 503]) {
    fetch.mockImplementation(async (url) =>
      Response.json({}, { status: url === location.href ? status : 200 }),
    );
    // Each request has to fail within this second, as one made while another is running is
    // ignored.
    void PageReload.request();
    await pass(1);
  }
  expect(reload).not.toHaveBeenCalled();
  fetch.mockImplementation(async () => Response.json({}, { status: 401 }));
  void PageReload.request();
  await pass(1);
  expect(reload).toHaveBeenCalledOnce();
});
