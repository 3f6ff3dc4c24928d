/*
 * Ties the controls of the console's page to one Station. Clicks and choices call the station, and
 * the station calls showWindows back to redraw tabs, buttons and title from its present state. The
 * operator, theme and language lists all run through offer, which hands on the place of the
 * choice, so the order of each list matters. The touch panel's page is loaded only when the panel
 * is first shown.
 */
import { connectServer } from './connectServer.ts';
import { germanTexts } from './germanTexts.ts';
import { Station } from './Station.ts';

const OPERATORS = [
  { id: 'engineer', level: 6 },
  { id: 'operator', level: 3 },
  { id: 'visitor', level: 0 },
];
const THEMES = ['Classic', 'Dark', 'Light'];
const TEXTS = { English: {}, Deutsch: germanTexts };

const find = <Name extends HTMLElement>(id: string) => document.getElementById(id) as Name;
const [back, forward] = [find<HTMLButtonElement>('back'), find<HTMLButtonElement>('forward')];

/**
 * showWindows reads this constant, so the station can call update only after its constructor has
 * returned; an earlier call would throw.
 */
const station = new Station(connectServer(`${location.origin}/station/data`), find('windows'), {
  update: showWindows,
  showMessage: (text) => find('messageZone').replaceChildren(text),
});

function showWindows(): void {
  const { current, windows } = station;
  // Without a current window the optional call gives undefined, so both buttons end up disabled.
  back.disabled = !current?.canGo(-1);
  forward.disabled = !current?.canGo(1);
  document.title = current?.title ?? '';
  // The tabs are built anew at each update, so the old buttons take their listeners with them.
  find('tabs').replaceChildren(
    ...windows.map((window) => {
      const tab = document.createElement('button');
      Object.assign(tab, { type: 'button', role: 'tab', textContent: window.title });
      tab.ariaSelected = String(window === current);
      tab.addEventListener('click', () => station.select(window));
      return tab;
    }),
  );
}

/** Offers some texts, and tells the place of the one that is chosen. */
function offer(
  id: string,
  texts: readonly string[],
  chosen: number,
  onChoice: (place: number) => void,
): void {
  const select = find<HTMLSelectElement>(id);
  select.append(...texts.map((text) => new Option(text)));
  // Setting the index by script raises no change event, so the first choice never reaches
  // onChoice.
  select.selectedIndex = chosen;
  select.addEventListener('change', () => onChoice(select.selectedIndex));
}

back.addEventListener('click', () => station.current?.go(-1));
forward.addEventListener('click', () => station.current?.go(1));
find('close').addEventListener('click', () => station.current && station.close(station.current));
find('open').addEventListener('click', () => station.openTab());
find('command').addEventListener('submit', (event) => {
  event.preventDefault();
  const input = (event.target as HTMLFormElement).querySelector('input') as HTMLInputElement;
  const name = input.value.trim();
  // Well01 is taken as a point and becomes sysEquipment?kyvequippoint=Well01, while sysStatus.htm
  // has a dot and goes on as typed.
  station.show(/[./?]/.test(name) ? name : `sysEquipment?kyvequippoint=${encodeURIComponent(name)}`);
  input.value = '';
});

const operators = OPERATORS.map(({ id, level }) => `${id}, level ${level}`);
offer('operator', operators, 0, (place) => station.signOn(OPERATORS[place] ?? station.operator));
offer('theme', THEMES, station.theme, (place) => {
  station.theme = place;
  document.documentElement.dataset.theme = place === 1 ? 'dark' : 'light';
  station.reloadPages();
});
offer('language', Object.keys(TEXTS), 0, (place) => {
  // Object.values keeps the order of the Object.keys offered above, so place 1 is Deutsch in both.
  station.texts = Object.values(TEXTS)[place] ?? {};
  station.reloadPages();
});
find('load').addEventListener('change', ({ target }) => {
  station.isUnderLoad = (target as HTMLInputElement).checked;
});

const panel = find('touchPanel');
const toggle = find('panel');
toggle.addEventListener('click', () => {
  showPanel(panel.hidden !== false);
  if (!panel.hidden) station.touchPanel.frame.focus();
});

function showPanel(isShown: boolean): void {
  panel.hidden = !isShown;
  toggle.ariaPressed = String(isShown);
  // From the second call on only the visibility changes, so the panel's page keeps its state while
  // hidden.
  if (panel.contains(station.touchPanel.frame)) return;
  const { frame } = station.touchPanel;
  // An iframe has no contentWindow until it is in the document, so open would find no page to load
  // into if it came first.
  panel.append(frame);
  // The panel's page loads after the display that it has to follow.
  frame.addEventListener('load', () => station.current && station.shown(station.current));
  station.touchPanel.open(
    new URL(`sysDisplayLinks.htm${location.search}`, `${location.origin}/station/console/`),
  );
}

// The pages find the station by this name.
Object.assign(globalThis, { station });
station.openTab();
if (new URLSearchParams(location.search).has('touchpanel')) showPanel(true);
