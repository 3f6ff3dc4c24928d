import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { ColorPicker } from './ColorPicker.ts';
import { ThemeEnum } from './colorPalettes.ts';
import '#trend/styles/trend.css';
import '#limitstrend/styles/limitstrend.css';

let station: StationDouble | null = null;
let picker: ColorPicker;

afterEach(() => {
  picker.destroy();
  station?.remove();
  station = null;
});

const tiles = () =>
  [...document.querySelectorAll<HTMLElement>('[class$="-palette-color-picker"] > button')]
    .filter((tile) => tile.checkVisibility())
    .map(({ title }) => title);
const popup = () => document.querySelector('.color-picker-conteiner') as HTMLElement;

test('a picked colour goes to whoever asked last and closes the popup', async () => {
  const colors: string[] = [];
  picker = new ColorPicker();
  picker.show('red', 10, 10, 20, () => colors.push('too late'));
  picker.show('rgb(0, 0, 160)', 10, 10, 20, (color) => colors.push(color));
  expect(tiles()).toHaveLength(48);
  expect(document.querySelector<HTMLElement>('[aria-pressed="true"]')?.title).toBe('#0000A0');
  await page.getByTitle('#FF8080').click();
  expect(colors).toEqual(['rgb(255, 128, 128)']);
  expect(popup().matches(':popover-open')).toBe(false);

  picker.show('#123456', 10, 10, 20, (color) => colors.push(color));
  await page.getByRole('tab', { name: 'Custom' }).click();
  await page.getByRole('button', { name: 'Apply Color' }).click();
  expect(colors[1]).toBe('rgb(18, 52, 86)');

  picker.show('#123456', 10, 10, 20, (color) => colors.push(color));
  await userEvent.keyboard('{Escape}');
  expect(popup().matches(':popover-open')).toBe(false);
  expect(colors).toHaveLength(2);
});

test.each([
  { theme: ThemeEnum.Dark, count: 32, first: '#45a8ea' },
  { theme: ThemeEnum.Light, count: 32, first: '#0a4166' },
])("offers the colours of the station's theme $theme, inside the window", ({ theme, count, first }) => {
  station = new StationDouble().install();
  if (station.host.application) station.host.application.ColorTheme = theme;
  picker = new ColorPicker();
  picker.show('', innerWidth - 5, innerHeight - 5, 20, () => {});
  expect(tiles()).toHaveLength(count);
  expect(tiles()[0]).toBe(first);
  const place = { right: innerWidth - 5, bottom: innerHeight - 25 };
  expect(popup().getBoundingClientRect()).toMatchObject(place);
});

test("a page's own picker gets its colours", async () => {
  document.getElementById('colorpicker')?.remove();
  const template = document.createElement('script');
  Object.assign(template, { type: 'text/html', id: 'colorpicker' });
  template.text = `<div data-bind="click: themeSelected">${['classic', 'theme', 'custom']
    .map((tab) => `<label class="${tab}"><input type="radio" name="tab" value="${tab}">${tab}</label>`)
    .join('')}</div>
    <div class="classic-palette-color-picker"></div><div class="theme-palette-color-picker"></div>
    <div class="custom-color-picker"><button data-bind="click: applyCustomColorClicked">Apply</button></div>`;
  document.body.append(template);
  const colors: string[] = [];
  picker = new ColorPicker();
  const open = () => picker.show('red', 10, 10, 20, (color) => colors.push(color));
  const chosen = () => popup().querySelector('.active')?.textContent;
  open();
  expect([tiles()[0], chosen()]).toEqual(['#FF8080', 'classic']);
  await page.getByText('theme').click();
  expect([tiles()[0], chosen()]).toEqual(['#0a4166', 'theme']);
  await page.getByTitle('#0a4166').click();
  open();
  await page.getByText('custom').click();
  await page.getByLabelText('Colour').fill('#123456');
  await page.getByText('Apply').click();
  expect(colors).toEqual(['rgb(10, 65, 102)', 'rgb(18, 52, 86)']);
  template.remove();
});
