/*
 * Lays out the header's own markup with the dark stylesheet in a browser and measures whether long
 * view names squeeze the equipment's name. At each of three window widths, short link names give
 * the height to compare with, and long ones must not change it.
 */
import '#pelori/app/sysEquipmentDark.css';
import ko from 'knockout';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ContentLinksDefinition } from '#pelori/data/ViewDefinition.ts';
import { GlobalViewModels } from '#pelori/views/GlobalViewModels.ts';
import header from './header.html?raw';
import headerItems from './headerItems.html?raw';
import headerLink from './headerLink.html?raw';

test('long names of views leave room for the equipment’s name', async () => {
  BindingsRegistry.register();
  const globalViewModels = GlobalViewModels.getInstance();
  document.body.innerHTML = header + headerItems + headerLink;
  ko.applyBindings({ globalViewModels }, document.body);
  globalViewModels.headerTitles.addToFront('Compressor 12');
  const titleHeight = () => document.querySelector<HTMLElement>('.headerTitle')?.offsetHeight;
  const show = (...labels: string[]) => {
    const items = labels.map((label) => ({ content: { label }, command: {} }));
    globalViewModels.contentLinksViewModel.processItems(new ContentLinksDefinition([{ items }]));
  };
  for (const width of [1280, 960, 800]) {
    await page.viewport(width, 600);
    // Short names come first at every width, so that the height of one line is measured and not
    // assumed.
    show('Detail', 'Trend');
    const oneLine = titleHeight();
    show(...['Detail', 'Trend', 'Pump', 'Alarms'].map((view) => `${view} of the compressor`));
    expect(titleHeight()).toBe(oneLine);
    // The title could keep its height while the links wrap and stretch the header, so the whole is
    // bounded too.
    expect(document.querySelector('header')?.offsetHeight).toBeLessThan(140);
  }
});
