/*
 * Plays the station for the page of display links: it offers the links, carries out changes of
 * display and feeds alarm values to the page's subscriptions. The present display is held in one
 * variable, which the CurrentPage setter changes after a delay and the link definition reads. A
 * half-second timer drives both blinking and alarms.
 */
import { displayLinks } from './displayLinks.ts';
import { raiseStationElementEvent, raiseStationEvent } from './pageElements.ts';
import { StationDouble } from './StationDouble.ts';

const DICTIONARY = 'stationDictionary';
const QUALITY = 1600;
const MOST_IMPORTANT_ALARM = 1634;
const GOOD = 0x2c0;
/** Each alarm group's way through its alarms: a new one, seen, returned to normal. */
const ALARMS: Readonly<Record<string, readonly number[]>> = {
  Plant_almgrp: [0x530],
  Oil_almgrp: [0x530, 0x630],
  Well2_almgrp: [0x530, 0x630],
  Well5_almgrp: [0x620],
  Oven_almgrp: [0x510, 0x110, 0],
  Ovencap3_almgrp: [0x510, 0x110, 0],
};
const ALARM_CHANGE_S = 10;
const TRANSITION_MS = 400;

// Put into the page of display links before its own scripts: an operator station with a touch panel.
const station = new StationDouble();
const { host } = station;
const { stationDictionary } = station;

// Together with the pagehide listener below, this carries the entries over a reload; they have to
// survive JSON.
stationDictionary.entries.push(...JSON.parse(localStorage.getItem(DICTIONARY) ?? '[]'));
window.addEventListener('pagehide', () =>
  localStorage.setItem(DICTIONARY, JSON.stringify(stationDictionary.entries)),
);

const links = [displayLinks.SystemLink, ...displayLinks.AssetLinks].flatMap(
  ({ DisplayLinks }) => DisplayLinks,
);
let shown = '';
host.parent.TouchPanel = {
  DisplayLinks: {
    DisplayLinkGroups: JSON.stringify(displayLinks),
    // The address must match a link's Url exactly; otherwise it serves as the title too.
    GetDisplayLinkDefinitionForOtpDisplay: () =>
      JSON.stringify(links.find(({ Url }) => Url === shown) ?? { Title: shown, Url: shown }),
  },
};
Object.defineProperty(host, 'CurrentPage', {
  get: () => shown,
  set(url: string) {
    if (!url) return;
    // Until the delay is over CurrentPage still gives the old display. It changes before the
    // event, so listeners read the new one.
    setTimeout(() => {
      shown = url;
      raiseStationEvent('OnNvqTransitionComplete', `${url}?dest=touchpanel&touch-source=touchpanel`);
    }, TRANSITION_MS);
  },
});

let isLit = false;
setInterval(() => {
  const page = document.getElementById('Page');
  isLit = !isLit;
  if (page) raiseStationElementEvent(page, 'onblink', { OnBlink: isLit });
  // All groups follow the same clock. At 25 s the step is 2, so a group with three states is at
  // its third and one with two is back at its first.
  const step = Math.floor(Date.now() / 1000 / ALARM_CHANGE_S);
  for (const [id, group] of station.subscriptions) {
    const alarms = ALARMS[group] ?? [0];
    station.updateData([
      [id, QUALITY, GOOD],
      [id, MOST_IMPORTANT_ALARM, alarms[step % alarms.length]],
    ]);
  }
}, 500);

Object.assign(globalThis, { station: station.install() });
