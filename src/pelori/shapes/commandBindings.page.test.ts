import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { StationApplication } from '#core/interop/StationHost.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { type CellData, PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { TaskRequest } from '#pelori/elements/TaskRequest.ts';
import type { CalloutRequestMessage } from '#pelori/lists/CalloutBinding.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { decodeText, PageUrl } from '#pelori/page/PageUrl.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { DisplayLinksBinding } from '#pelori/shapes/displaygrouplink/DisplayLinksBinding.ts';
import { DisplayLinkBinding } from '#pelori/shapes/displaylink/DisplayLinkBinding.ts';
import { ShowDetails } from '#pelori/shapes/faulthelp/ShowDetails.ts';
import { LinkBinding } from '#pelori/shapes/link/LinkBinding.ts';

const READ_ONLY = 0x2c0;
const READ_WRITE = 0x3c0;

let station: StationDouble;
let published: unknown[][];

BindingsRegistry.register();
Object.assign(ko.bindingHandlers, {
  kyvLink: LinkBinding,
  kyvDisplayLink: DisplayLinkBinding,
  kyvDisplayLinks: DisplayLinksBinding,
  showDetails: ShowDetails,
});

beforeEach(() => {
  station = new StationDouble();
  published = [];
  vi.spyOn(bus, 'publish').mockImplementation((...message) => void published.push(message));
});
afterEach(() => {
  station.remove();
  delete ko.bindingHandlers.kyvPopup;
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

function bind(viewModel: object, html: string): void {
  ko.cleanNode(document.body);
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;

function createItem(cell: CellData = {}): PointParamViewModel {
  const item = new PointParamViewModel();
  item.initialise({ label: 'Speed', units: 'rpm' } as object);
  const source = {
    point: 'PUMP',
    param: 'PV',
    quality: READ_ONLY,
    value: { data: 'Pump 1' },
    ...cell.source,
  };
  item.onDataUpdate({ ...cell, source }, { type: 'table' }, true);
  return item;
}

const NAVIGATE = { action: 'NavigateInternal', context: { point: 'PUMP' } };

test.each([
  { name: 'in a browser', securityLevel: 0, isInvoked: true },
  { name: 'that needs a level, in a browser', securityLevel: 1, isInvoked: false },
  { name: 'at the level of the operator', securityLevel: 3, operatorLevel: 3, isInvoked: true },
  { name: 'above the level of the operator', securityLevel: 3, operatorLevel: 2, isInvoked: false },
])('a link $name', async ({ securityLevel, operatorLevel, isInvoked }) => {
  if (operatorLevel != null) {
    station.host.SecurityLevel = operatorLevel;
    station.install();
  }
  const item = createItem({ source: { securityLevel }, command: NAVIGATE });
  const onRowClick = vi.fn();
  bind(
    { item, onRowClick },
    `<div data-bind="click: onRowClick"><span data-bind="with: item"><a data-bind="text: source.value,
      kyvInvokeCommand: { command: command, parameters: { point: source.dataRefPoint } }"></a></span></div>`,
  );
  await userEvent.click(find('a'));
  await userEvent.keyboard('{Enter}');
  const message = { command: item.command, bindingParameters: { point: item.source.dataRefPoint } };
  const invocation = [Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, message];
  expect(published).toEqual(isInvoked ? [invocation, invocation] : []);
  expect(onRowClick).not.toHaveBeenCalled();
});

test.each(['A B/C', '50 %', '50%25&x=#1', 'Pümpe?'])(
  'the station opens "%s" in a tab of its own',
  (point) => {
    station.files['sysEquipment.htm'] = 'C:\\Displays\\sysEquipment.htm';
    station.install();
    const item = createItem({ source: { point, param: 'Name', value: { data: 'Pump 1' } } });
    const link = ko.observable<PointParamViewModel>();
    bind({ link }, '<a data-bind="kyvLink: { data: link }">Pump 1</a>');
    link(item);
    const press = (button: number) =>
      find('a').dispatchEvent(new MouseEvent('mousedown', { button, cancelable: true }));
    const isLeftToBrowser = { left: press(0), middle: press(1), right: press(2) };
    expect(isLeftToBrowser).toEqual({ left: true, middle: false, right: true });

    const tabs = station.argumentsOf('parent.CreateTab');
    expect(tabs).toEqual([[expect.any(String), 'Pump 1', point]]);
    const [[url] = []] = tabs;
    const page = new PageUrl(url as string);
    expect(page.path).toBe('C:\\Displays\\sysEquipment.htm');
    // The page decodes the name once more than the address.
    expect(decodeText(page.query.get('kyvequippoint') ?? '')).toBe(point);
    expect(published).toEqual([
      ['currentequippointchanged', { equippoint: point, equippointtitle: 'Pump 1', command: item.command }],
    ]);
  },
);

const VALUE = `<main data-bind="kyvItemDetailParent: $data"><p data-bind="click: onClick, with: item">
  <b data-bind="kyvShape: { data: $data }"><i data-bind="text: source.value, click: $parent.onClick"></i></b></p></main>`;

const parameterView = {
  point: 'PUMP',
  param: 'PV',
  view: 'ParameterTrend',
  metaData: { label: 'Speed', units: 'rpm' },
};

test.each([
  { name: 'a value leads to its parameter', opened: ['view'] },
  { name: 'an editable value keeps its click', cell: { source: { quality: READ_WRITE } }, opened: ['click'] },
  { name: 'a command keeps its click', cell: { command: NAVIGATE }, opened: ['click'] },
  {
    name: 'nothing is left to open',
    cell: { behavior: { enableParameterView: false } },
    opened: ['click'],
  },
  { name: 'a popup goes first', cell: { behavior: { enablePopup: true } }, popup: false, opened: ['popup'] },
  {
    name: 'a popup goes before a command',
    cell: { behavior: { enablePopup: true }, command: NAVIGATE },
    popup: false,
    opened: ['popup'],
  },
  {
    name: 'a popup that fails leaves the rest',
    cell: { behavior: { enablePopup: true } },
    popup: true,
    opened: ['popup', 'view'],
  },
  { name: 'no popups in a browser', cell: { behavior: { enablePopup: true } }, opened: ['view'] },
])('details: $name', async ({ cell, popup, opened }) => {
  const happened: string[] = [];
  if (popup != null) {
    const onClick = (element: Element) => {
      happened.push(element === find('b') ? 'popup' : 'popup of another');
      return popup;
    };
    ko.bindingHandlers.kyvPopup = { onClick } as ko.BindingHandler;
  }
  bind({ item: createItem(cell), onClick: () => happened.push('click') }, VALUE);
  await userEvent.click(find('i'));
  for (const [topic, { command }] of published as [string, { command: object }][]) {
    expect(topic).toBe(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL);
    expect(command).toMatchObject({ context: parameterView, parentContext: { type: 'table' } });
    happened.push('view');
  }
  expect([...new Set(happened)]).toEqual(opened);
});

test('a value is marked, and within reach of the keyboard, while it has details', async () => {
  const item = createItem();
  bind({ item, onClick() {} }, VALUE);
  expect(find('.parameterView')).toBe(find('b'));
  await userEvent.keyboard('{Tab}{Enter}');
  expect(published).toHaveLength(1);
  item.source.quality(READ_WRITE);
  expect(find('.parameterView, [tabindex]')).toBeNull();
});

test('a picture leads to its parameter once, with a container that dispatches and without', async () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception');
  const picture =
    '<b data-bind="kyvParameterView: { data: $data, enabled: behavior.enableParameterView }">o</b>';
  const item = createItem();
  for (const html of [picture, `<main data-bind="kyvItemDetailParent: $data">${picture}</main>`]) {
    bind(item, html);
    item.source.quality(READ_WRITE);
    item.source.quality(READ_ONLY);
    await userEvent.click(find('b'));
    expect(published.splice(0)).toHaveLength(1);
  }
  item.behavior.enableParameterView(false);
  await userEvent.click(find('b'));
  expect(published).toEqual([]);

  bind(item, '<b data-bind="kyvParameterView: { data: $data }"></b><b data-bind="kyvInvokeCommand: {}"></b>');
  expect(exception.mock.calls.map(([error]) => (error as Error).message)).toEqual([
    'enabled property for kyvParameterView binding is required',
    'command property for kyvInvokeCommand binding is required',
  ]);
});

test('details beside an element open and close, and its text says which', async () => {
  const details = "{ detailContainer: '.more', showText: 'showremediation', hideText: 'hideremediation' }";
  bind({}, `<p><button data-bind="showDetails: ${details}"></button><i class="more hidden">Call us</i></p>`);
  const state = () => [find('button').textContent, find('.more').classList.contains('hidden')];
  expect(state()).toEqual(['Show remediation steps', true]);
  await userEvent.click(find('button'));
  expect(state()).toEqual(['Hide remediation steps', false]);
  await userEvent.click(find('button'));
  expect(state()).toEqual(['Show remediation steps', true]);
});

test('the station asks the operator at an element, and whoever asked last gets the answer', () => {
  vi.mocked(bus.publish).mockRestore();
  station.install();
  bind({}, `<button id="delete" data-bind="kyvCallout: 'command.GetDeleteConfirmation'"></button>`);
  const answers: unknown[] = [];
  const answer = () => find('button').dispatchEvent(new Event('OnCalloutResponse'));
  const ask = (request: object) =>
    bus.publish('command.GetDeleteConfirmation', request as CalloutRequestMessage);
  answer();
  ask({ message: '', timeout: 0, type: 1, cb: (reply: string) => answers.push(reply) });
  ask({ message: 'No type', timeout: 0 });
  const refusal = vi.spyOn(station.host.application as StationApplication, 'showCallout');
  refusal.mockImplementationOnce(() => {
    throw new Error('Busy');
  });
  // What is on screen still asks about something else.
  ask({ message: 'Refused', timeout: 0, type: 1, cb: () => answers.push('refused') });
  refusal.mockRestore();
  answer();
  ask({ message: 'Again', timeout: 5, type: 3 });
  answer();
  expect(answers).toEqual(['Y']);
  ko.cleanNode(document.body);
  ask({ message: 'Gone', timeout: 0, type: 1 });
  expect(station.argumentsOf('application.showCallout').map(([, ...others]) => others)).toEqual([
    ['', 1, 0],
    ['Refused', 1, 0],
    ['Again', 3, 5],
  ]);
});

test('a click runs a task of the server', () => {
  station.install();
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception');
  const path = createItem();
  path.source.value(null);
  bind(
    { path },
    '<i data-bind="kyvTaskRequest: { lrn: 194, param1: 3, path: path }"></i><b data-bind="kyvTaskRequest: {}"></b>',
  );
  find('i').click();
  const request = () =>
    TaskRequest.onClick({ lrn: 194, path: {} as PointParamViewModel }, new Event('click'));
  expect(request, 'for a text that is nowhere').toThrow();
  expect(station.argumentsOf('application.RequestTask')).toEqual([[194, 3, 0, 0, 0, '']]);
  expect(exception).toHaveBeenCalledTimes(1);
});

test('a swipe over more than half of a display link deletes it; a click selects it', async () => {
  const calls: unknown[][] = [];
  const record = (name: string) => (link: unknown) => void calls.push([name, link]);
  const link = { allowDelete: ko.observable(true) };
  const root = {
    link,
    deleteFavourite: record('delete'),
    selectDisplayLink: record('link'),
    selectDisplayGroupLink: record('group'),
  };
  bind(
    root,
    `<div data-bind="kyvDisplayLinks: $root"><p data-bind="with: link">
      <b class="displayLink" data-bind="kyvDisplayLink: allowDelete" style="display: block; position: relative; width: 200px">
        <i>Boiler</i></b><u class="displayLinkDelete">delete</u></p></div>`,
  );
  const swipe = async (distance: number, fall = 0) => {
    const mouse = (type: string, clientX: number, buttons = 1, clientY = 0) =>
      find('i').dispatchEvent(new MouseEvent(type, { clientX, clientY, buttons, bubbles: true }));
    mouse('mousedown', 200);
    if (fall) mouse('mousemove', 200, 1, fall);
    mouse('mousemove', 200 - distance);
    const during = {
      left: find('b').style.left,
      tellsDeletion: find('u').classList.contains('deleteFavouriteActive'),
    };
    mouse('mouseup', 200 - distance, 0);
    await Promise.all(
      find('b')
        .getAnimations()
        .map(({ finished }) => finished),
    );
    await new Promise(requestAnimationFrame);
    return during;
  };
  expect(await swipe(80)).toEqual({ left: '-80px', tellsDeletion: false });
  // Who begins to scroll doesn't swipe any more.
  expect(await swipe(120, 20)).toEqual({ left: '0px', tellsDeletion: false });
  expect(calls).toEqual([]);
  expect(await swipe(120)).toEqual({ left: '-120px', tellsDeletion: true });
  expect(calls.splice(0)).toEqual([['delete', link]]);
  expect(find('b').style.left).toBe('0px');
  expect(find('u').className, 'of the strip that tells of the deletion').toBe('displayLinkDelete');
  link.allowDelete(false);
  expect(await swipe(120)).toEqual({ left: '', tellsDeletion: false });
  expect(calls).toEqual([]);

  find('i').click();
  find('div').click();
  expect(calls).toEqual([['link', link]]);
});
