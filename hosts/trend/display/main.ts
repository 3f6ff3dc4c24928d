import { addStationPageElements, raiseStationElementEvent } from '#hosts/station/pageElements.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';

/** Where a site puts the built folder. */
const TRENDS = '/station/sorvik-pelori/dist/limitstrend';

/** The station's own displays know nothing of this library but these two files; `?theme=Light` is another one's sheet. */
const theme = new URLSearchParams(location.search).get('theme') ?? 'Dark';
document.documentElement.dataset.theme = theme.toLowerCase();
const sheet = document.createElement('link');
sheet.rel = 'stylesheet';
sheet.href = `${TRENDS}/styles/limitsTrend${theme}.css`;
const loaded = new Promise((resolve) => sheet.addEventListener('load', resolve));
document.head.prepend(sheet);
const [{ register }] = await Promise.all([import(/* @vite-ignore */ `${TRENDS}/limitstrend.js`), loaded]);

const { page } = addStationPageElements();
let isOn = false;
setInterval(() => {
  isOn = !isOn;
  raiseStationElementEvent(page as unknown as EventTarget, 'onblink', { OnBlink: isOn });
}, 500);

const plant = new TrendDataObjectDouble();
plant.now = Math.floor(Date.now() / plant.settings.interval) * plant.settings.interval;
plant.settings.date = plant.now;
plant.attach(document.querySelector('zk-limits-trend') as Element);
setInterval(() => plant.tick(), plant.settings.interval);
register();
