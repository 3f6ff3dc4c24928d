import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';
import type { ShapeProxy } from './ShapeProxyBinding.ts';

const ITEM = `<main data-bind="kyvItemDetailParent: true">
  <b data-bind="kyvShape: { data: $data }, kyvPopup: { data: $data, enabled: true, displayFile: 'x' }">5</b></main>`;

let station: StationDouble;
const publish = vi.spyOn(bus, 'publish');

beforeEach(() => {
  station = new StationDouble().install();
  BindingsRegistry.register();
  publish.mockReset();
});
afterEach(() => {
  station.remove();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

function show(behavior: object): HTMLElement {
  const item = new PointParamViewModel();
  item.onDataUpdate({ source: { point: 'P$&1', param: 'PV', quality: 0x2c0 }, behavior }, null, true);
  document.body.innerHTML = ITEM;
  ko.applyBindings(item, document.body);
  return document.querySelector('b') as HTMLElement;
}

/** The station's element, which takes a while to reach its point. */
function addProxy(id: string, accepts = true): { proxy: ShapeProxy; opened: unknown[] } {
  const opened: unknown[] = [];
  const proxy = Object.assign(document.createElement('i'), {
    accepts: () => accepts,
    bindTo: (request: object, onBound: () => void) => {
      opened.push(request);
      setTimeout(onBound);
    },
  }) as ShapeProxy;
  proxy.id = id;
  proxy.addEventListener('click', () => opened.push(proxy.PopupPageName ?? 'faceplate'));
  document.body.append(proxy);
  return { proxy, opened };
}

const BOTH = {
  enablePopup: true,
  enableFaceplate: true,
  popupDisplayFile: '{%point%}/{%POINT%}/{%shapes_path%}',
};
const REQUEST = { point: 'P$&1', param: 'PV', securityLevel: 2 };

test('a page without proxies opens the view of the parameter', () => {
  const value = show(BOTH);
  value.click();
  expect(publish).toHaveBeenCalledOnce();
  expect(value.classList.contains('kyv.popup')).toBe(false);
});

test('the station opens a popup before a faceplate, each for the point of the value', async () => {
  const value = show(BOTH);
  const faceplate = addProxy('shapefaceplateproxy');
  value.click();
  await expect.poll(() => faceplate.opened).toEqual([REQUEST, 'faceplate']);
  const popup = addProxy('shapepopupproxy');
  value.click();
  await expect.poll(() => popup.opened).toEqual([REQUEST, 'P$&1/P$&1/{%shapes_path%}']);
  expect(popup.proxy.getAttribute('POSITIONING')).toBe('0');
  expect(faceplate.opened, 'as often as before').toHaveLength(2);
  expect(publish).not.toHaveBeenCalled();
});

test('who presses again while the station takes its time gets one popup', async () => {
  const value = show(BOTH);
  const { opened } = addProxy('shapepopupproxy');
  value.click();
  value.click();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(opened).toEqual([REQUEST, REQUEST, 'P$&1/P$&1/{%shapes_path%}']);
});

test('a double click opens one popup, and the next click another', async () => {
  const value = show(BOTH);
  const { opened } = addProxy('shapepopupproxy');
  const click = async (detail: number) => {
    value.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
    await new Promise((resolve) => setTimeout(resolve, 50));
  };
  await click(1);
  await click(2);
  expect(opened).toHaveLength(2);
  await click(1);
  expect(opened).toHaveLength(4);
});

test('what the station does not know is left to the next', () => {
  const value = show(BOTH);
  const { opened } = addProxy('shapepopupproxy', false);
  value.click();
  expect(opened).toEqual([]);
  expect(publish).toHaveBeenCalledTimes(1);
});
