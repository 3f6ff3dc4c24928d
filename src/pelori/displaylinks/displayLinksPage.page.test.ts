import './sysDisplayLinks.css';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { raiseStationEvent } from '#hosts/station/pageElements.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import { DisplayLinksApp } from './DisplayLinksApp.ts';
import { DisplayLinksViewModel } from './DisplayLinksViewModel.ts';
import template from './displayLinks.html?raw';

const display = (Title: string, AlarmGroup = '', AllowOtp?: unknown) => ({
  Title,
  Url: `${Title.toLowerCase()}.htm`,
  AlarmGroup,
  AllowOtp,
});
const PLANT = {
  Title: 'Refinery',
  AlarmGroup: 'plant',
  SystemLink: { AlarmGroup: 'unused', DisplayLinks: [display('Events'), display('Status', '', 'False')] },
  AssetLinks: [
    {
      Title: 'Boilers',
      AssociatedDisplay: 'overview.htm',
      AlarmGroup: 'boilers',
      DisplayLinks: [display('Drum', 'drum'), display('Burner', 'burner', true)],
    },
    { Title: 'Pumps', DisplayLinks: [display('Events'), display('Feed')] },
  ],
};
/** The key of "operator", and what it holds there. */
const KEY = '2375567857';
const DRUM = { title: 'Drum', url: 'drum.htm', alarmGroup: 'drum' };
const FEED = { title: 'Feed', url: 'feed.htm', alarmGroup: '' };

const station = new StationDouble();
let plant: string;
let shown: string;

const texts = (selector: string) =>
  [...document.querySelectorAll(selector)]
    .filter((element) => element.checkVisibility())
    .map((element) => element.textContent?.trim());
const links = () => texts('.displayLinkText');
const highlighted = () => texts('[aria-current]');
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const deleteByKey = async (name: string) => {
  page.getByRole('button', { name }).element().focus();
  // Nobody deletes a link that has only just come into its row.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await userEvent.keyboard('{Tab}{Enter}');
};
const opened = () => station.argumentsOf('CurrentPage').flat();
const favourites = () => JSON.parse(station.stationDictionary.Item(KEY).Value);
const subscribed = () => [...station.dataSource.subscriptions.values()].sort();

/** What the operator sees on the touch panel, and which displays it has asked the station for. */
const look = () => ({
  title: texts('h1').join(),
  links: links(),
  highlighted: highlighted(),
  opened: opened(),
});

/** The station brings a display up. */
function show(display: string, query = 'dest=touchpanel'): void {
  shown = display;
  raiseStationEvent('OnNvqTransitionComplete', `C:\\Displays\\${display}.htm?${query}`);
}

beforeAll(async () => {
  Object.assign(station.host.parent.TouchPanel ?? {}, {
    DisplayLinks: {
      get DisplayLinkGroups() {
        return plant;
      },
      GetDisplayLinkDefinitionForOtpDisplay: () =>
        JSON.stringify([DRUM, FEED].map(toDefinition).find(({ Url }) => Url === `${shown}.htm`) ?? {}),
    },
  });
  plant = JSON.stringify(PLANT);
  station.install();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.body.innerHTML = template;
  new DisplayLinksApp().run();
  await vi.waitFor(() => expect(links()).not.toEqual([]), 10_000);
});
beforeEach(() => {
  station.stationDictionary.entries.length = 0;
  raiseStationEvent('OnNvqOperatorChanged', 'operator');
  plant = JSON.stringify(PLANT);
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  station.calls.length = 0;
  // The first press of a test isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

function toDefinition({ title: Title, url: Url, alarmGroup: AlarmGroup }: typeof DRUM) {
  return { Title, Url, AlarmGroup };
}

test('a group leads to its links, and a link to its display', async () => {
  const home = { title: 'Refinery', links: ['System', 'Favourites', 'Boilers', 'Pumps'] };
  expect(look()).toMatchObject(home);
  await press('Boilers');
  expect(look()).toMatchObject({ title: 'Boilers', links: ['Drum', 'Burner'], opened: ['overview.htm'] });
  show('overview');
  expect(look()).toMatchObject({ links: ['Drum', 'Burner'], highlighted: [] });

  await page.getByRole('button', { name: 'Burner', exact: true }).dblClick();
  expect(opened()).toEqual(['overview.htm', 'burner.htm']);
  show('burner');
  expect(highlighted()).toEqual(['Burner']);
  await press('Burner');
  expect(opened()).toHaveLength(3);

  await press('Back');
  expect(look()).toMatchObject(home);
  await press('System');
  expect(texts('.uparrowspan')).toHaveLength(1);
});

test('the keyboard goes on from the title of the links that it has opened', async () => {
  const focused = () => document.activeElement?.textContent;
  for (const [name, title] of [
    ['Favourites', 'Favourites'],
    ['Back', texts('h1').join()],
  ] as const) {
    page.getByRole('button', { name, exact: true }).element().focus();
    await userEvent.keyboard('{Enter}');
    expect(focused()).toBe(title);
  }
});

test('a double press on a group opens none of the links that come up under it', async () => {
  const system = page.getByRole('button', { name: 'System' });
  await system.dblClick();
  expect(look()).toMatchObject({ links: ['Events', 'Status'], opened: [] });
  await press('Status');
  expect(opened()).toEqual(['status.htm']);
});

test.each([
  { display: 'feed', title: 'Pumps', found: ['Feed'] },
  { display: 'events', title: 'System', found: ['Events'] },
  { display: 'unknown', title: 'Refinery', found: [] },
  { display: 'feed', query: 'dest=main', title: 'Refinery', found: [] },
  { display: 'feed', query: 'dest=touchpanel&transition-dissallowed=1', title: 'Refinery', found: [] },
])('$title is there when the station has shown $display ($query)', ({ display, query, title, found }) => {
  show(display, query);
  expect(look()).toMatchObject({ title, highlighted: found });
});

test('alarms are live on what is on screen, and on the plant', async () => {
  const alarm = (group: string, word: number) => {
    const [id] = [...station.dataSource.subscriptions].find(([, point]) => point === group) ?? [0];
    station.dataSource.update([
      [id, 1600, 0x2c0],
      [id, 1634, word],
    ]);
  };
  const icon = (name: string) => page.getByRole('button', { name }).getByRole('img', { name: 'alarm' });
  expect(subscribed()).toEqual(['boilers', 'plant']);
  alarm('boilers', 0x530);
  alarm('plant', 0x620);
  await expect.element(icon('Boilers')).toHaveAccessibleName('urgent alarm, not acknowledged');

  await press('urgent alarm, not acknowledged Boilers');
  expect(subscribed()).toEqual(['burner', 'drum', 'plant']);
  await expect.element(icon('Back')).toHaveAccessibleName('high alarm, acknowledged');
  alarm('drum', 0x610);
  await expect.element(icon('Drum')).toHaveAccessibleName('low alarm, acknowledged');
  raiseStationEvent('OnNvqSwitchAsset', 'Pumps');
  expect(subscribed()).toEqual(['plant']);
  await expect.element(icon('Events')).not.toBeInTheDocument();
});

test('alarms that the station refuses are told as missing, and asked for until they come', async () => {
  const refuse = (member: 'SubscribeList' | 'UnsubscribeList') =>
    vi.spyOn(station.dataSource, member).mockImplementation(() => {
      throw new Error('Busy');
    });
  const notice = page.getByText('Some alarms can’t be shown');
  const refusal = refuse('SubscribeList');
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  await expect.element(notice).toBeVisible();
  await press('Boilers');
  await vi.waitFor(() => expect(refusal.mock.calls.length).toBeGreaterThan(4), 10_000);
  refusal.mockRestore();
  await expect.element(notice).not.toBeInTheDocument();
  expect(subscribed()).toEqual(['burner', 'drum', 'plant']);

  const keeping = refuse('UnsubscribeList');
  await press('Back');
  keeping.mockRestore();
  await press('Boilers');
  expect(subscribed(), 'what the station refused to end').toEqual(['burner', 'drum', 'plant']);
});

test('the station keeps the favourites of each operator', async () => {
  show('drum');
  await press('Save');
  await press('Save');
  show('feed');
  await press('Save');
  expect(favourites()).toEqual([DRUM, FEED]);

  await press('Back');
  await press('Favourites');
  expect(links()).toEqual(['Drum', 'Feed']);
  raiseStationEvent('OnNvqOperatorChanged', 'another');
  expect(links()).toEqual([]);
  expect(texts('.noLinks')).toEqual(['No items']);
  raiseStationEvent('OnNvqOperatorChanged', 'operator');
  expect(links()).toEqual(['Drum', 'Feed']);

  await swipe('Drum', -0.4);
  expect(links()).toEqual(['Drum', 'Feed']);
  await swipe('Drum', -0.7);
  await vi.waitFor(() => expect(links()).toEqual(['Feed']), 10_000);
  expect(favourites()).toEqual([FEED]);
  expect(opened()).toEqual(['']);
  await deleteByKey('Feed');
  expect(links()).toEqual([]);
  expect(favourites()).toEqual([]);
  await press('Save');
  expect(look()).toMatchObject({ links: ['Feed'], highlighted: ['Feed'] });
  expect(favourites()).toEqual([FEED]);
});

test.each([
  {
    name: 'by two quick swipes: the second ends when another one comes into its row',
    fingers: ['Drum down', 'Drum left', 'Drum up', 'Feed down', 'Feed left', 'Feed up'],
    kept: ['Feed', 'Burner'],
  },
  {
    name: 'by two fingers: the first has not let go when the second comes',
    fingers: ['Drum down', 'Drum left', 'Feed down', 'Feed left', 'Feed up', 'Drum up'],
    kept: ['Drum', 'Burner'],
  },
])('one favourite is deleted $name', async ({ fingers, kept }) => {
  const burner = { title: 'Burner', url: 'burner.htm', alarmGroup: '' };
  station.stationDictionary.Add(KEY, JSON.stringify([DRUM, FEED, burner]));
  raiseStationEvent('OnNvqOperatorChanged', 'operator');
  await press('Favourites');
  const rowOf = (name = '') => page.getByRole('button', { name, exact: true }).element();
  const rows: Record<string, Element> = { Drum: rowOf('Drum'), Feed: rowOf('Feed') };
  for (const [name = '', doing] of fingers.map((finger) => finger.split(' '))) {
    const target = rows[name] as Element;
    const clientX = doing === 'down' ? 300 : 300 - 0.7 * target.clientWidth;
    const targetTouches = doing === 'up' ? [] : [new Touch({ identifier: 0, target, clientX })];
    const type = { down: 'touchstart', left: 'touchmove', up: 'touchend' }[doing as 'down' | 'left' | 'up'];
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, targetTouches }));
  }
  await vi.waitFor(() => expect(links()).toHaveLength(2), 10_000);
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect(links()).toEqual(kept);
});

test('a double click on "delete" deletes one favourite', async () => {
  station.stationDictionary.Add(KEY, JSON.stringify([DRUM, FEED]));
  raiseStationEvent('OnNvqOperatorChanged', 'operator');
  await press('Favourites');
  // The keyboard uncovers the button.
  page.getByRole('button', { name: 'Drum' }).element().focus();
  await userEvent.keyboard('{Tab}');
  const strip = document.activeElement as HTMLElement;
  // Time enough to see which one it is.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await page.elementLocator(strip).dblClick({ position: { x: strip.clientWidth - 20, y: 20 } });
  expect(links()).toEqual(['Feed']);
});

test('two pages of one station lose no favourite of each other', async () => {
  const storeElsewhere = (...records: object[]) => {
    station.stationDictionary.Item(KEY).Value = JSON.stringify(records);
  };
  show('feed');
  await press('Save');
  await press('Back');
  await press('Favourites');
  storeElsewhere(FEED, DRUM);
  await press('Save');
  expect(links()).toEqual(['Feed', 'Drum']);

  const burner = { title: 'Burner', url: 'burner.htm', alarmGroup: 'burner' };
  storeElsewhere(FEED, DRUM, burner);
  await deleteByKey('Feed');
  expect(favourites()).toEqual([DRUM, burner]);
  storeElsewhere(burner);
  await press('Save');
  expect(favourites()).toEqual([burner, FEED]);
  expect(look()).toMatchObject({ links: ['Burner', 'Feed'], highlighted: ['Feed'] });
});

test('a favourite that the station refuses to keep is not shown as one', async () => {
  vi.spyOn(station.stationDictionary, 'Add').mockImplementation(() => {
    throw new Error('Disk full');
  });
  show('feed');
  await press('Save');
  vi.restoreAllMocks();
  expect(station.host.application?.TemporaryMessageZoneText).toBe('The favourites could not be saved');
  expect(texts('.favouritesDisabled')).toEqual([]);
  await press('Save');
  expect(favourites()).toEqual([FEED]);
  vi.spyOn(station.host.HTMLHelpers, 'UrlAinUrlB').mockImplementation(() => {
    throw new Error('Busy');
  });
  await press('Save');
  vi.restoreAllMocks();
  expect(favourites(), 'the station refuses to compare it').toEqual([FEED]);
});

test('who saves a display that the station has no link for yet is told so', async () => {
  show('loading');
  await press('Save');
  expect(station.argumentsOf('application.TemporaryMessageZoneText')).toEqual([
    ['The favourites could not be saved'],
  ]);
  expect(station.stationDictionary.Count).toBe(0);
});

test('favourites wait for an operator whom the station refuses to name', () => {
  const { RuntimeStatus } = station.host.parent;
  let isRefused = true;
  station.host.parent.RuntimeStatus = {
    get OperatorID() {
      if (isRefused) throw new Error('Busy');
      return 'operator';
    },
  };
  station.stationDictionary.Add(KEY, JSON.stringify([DRUM]));
  shown = 'feed';
  const view = new DisplayLinksViewModel();
  view.initialise();
  view.loadFavourites();
  view.saveFavourite();
  expect(station.stationDictionary.Count, 'kept for nobody').toBe(1);
  expect(station.host.application?.TemporaryMessageZoneText).toBe('The favourites could not be saved');
  isRefused = false;
  view.selectDisplayGroupLink(view.favouriteLinks);
  expect(view.displayLinks().map(({ title }) => title())).toEqual(['Drum']);
  view.saveFavourite();
  expect(favourites()).toEqual([DRUM, FEED]);
  view.clearView();
  station.host.parent.RuntimeStatus = RuntimeStatus;
});

test.each([[0], [1], [2], [0, 1]])(
  'no favourite is lost when the station refuses a read (%#)',
  async (...refused) => {
    show('feed');
    station.stationDictionary.Add(KEY, JSON.stringify([DRUM]));
    const read = station.stationDictionary.Item.bind(station.stationDictionary);
    let count = 0;
    vi.spyOn(station.stationDictionary, 'Item').mockImplementation((key) => {
      if (refused.includes(count++)) throw new Error('Busy');
      return read(key);
    });
    await press('Save');
    vi.restoreAllMocks();
    expect(favourites()).toContainEqual(DRUM);
    await press('Save');
    expect(favourites()).toEqual([DRUM, FEED]);
  },
);

test('a station that lists no entries keeps the first favourite, too', async () => {
  show('feed');
  station.stationDictionary.Add('other', '');
  const read = station.stationDictionary.Item.bind(station.stationDictionary);
  vi.spyOn(station.stationDictionary, 'Item').mockImplementation((key) =>
    read(typeof key === 'number' ? 'none' : key),
  );
  await press('Save');
  expect(favourites()).toEqual([FEED]);
  show('drum');
  await press('Save');
  expect(favourites()).toEqual([FEED, DRUM]);
  vi.restoreAllMocks();
});

test('what is no link among the favourites or the links is left out', async () => {
  station.stationDictionary.Add(KEY, JSON.stringify([null, DRUM, 5]));
  raiseStationEvent('OnNvqOperatorChanged', 'operator');
  plant = JSON.stringify({ AssetLinks: [null, { Title: 'Pumps', DisplayLinks: [null, display('Feed')] }] });
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  expect(links()).toEqual(['Favourites', 'Pumps']);
  await press('Pumps');
  expect(links()).toEqual(['Feed']);
  await press('Back');
  await press('Favourites');
  expect(links()).toEqual(['Drum']);
});

test.each(['{"Title":', '[]', '{"AssetLinks":null,"SystemLink":{"DisplayLinks":[]}}'])(
  'from %s there are only the favourites',
  (definition) => {
    show('feed');
    plant = definition;
    raiseStationEvent('OnNvqDisplayLinksLoaded');
    expect(look()).toMatchObject({ title: 'My Plant', links: ['Favourites'] });
  },
);

/** Moves the link with a finger, by a part of its width. */
async function swipe(name: string, part: number): Promise<void> {
  const row = page.getByRole('button', { name }).element().getBoundingClientRect();
  const frame = (window.frameElement as HTMLElement).getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  const touch = (type: 'touchStart' | 'touchMove', moved = 0) => {
    const x = frame.x + (row.right - 10 + moved * row.width) * scale;
    const y = frame.y + (row.y + 20) * scale;
    return cdp().send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] });
  };
  await touch('touchStart');
  for (const step of [0.25, 0.5, 0.75, 1]) await touch('touchMove', part * step);
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
