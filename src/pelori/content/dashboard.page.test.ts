/*
 * Lays out one dashboard section with the application's style sheets and measures the boxes in a
 * real browser, since heights that CSS works out can't be read from the markup.
 */
import '#pelori/app/sysEquipmentDark.css';
import '#pelori/shapes/limittrend/limitTrend.css';
import ko from 'knockout';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ContentSection } from './ContentSection.ts';
import contentSections from './contentSections.html?raw';

afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

test('in a dashboard, a section of open height fills its column; a trend never makes its own column longer', async () => {
  await page.viewport(1280, 800);
  BindingsRegistry.register();
  const item = (VIEW_TEMPLATE_NAME: string, height?: string) => ({ VIEW_TEMPLATE_NAME, height });
  const section = new ContentSection();
  // The first column holds a section of its own height above an open one, the second a trend.
  section.updateColumns([[item('values'), item('values', 'flexible')], [item('trend')]] as never);
  document.body.innerHTML = `${contentSections}
    <script type="text/html" id="values"><section style="height: auto">Flow</section></script>
    <script type="text/html" id="trend"><div class="trendContainer"><canvas height="3000"></canvas></div></script>
    <div class="scrollArea" style="height: 600px; padding: 0" data-bind="template: 'kyvContentSectionsTemplate'"></div>`;
  ko.applyBindings({ sectionViewModels: [section], layout: 'Dashboard' });
  const [fixed, open, trend] = ['section', 'section[height]', '.trendContainer'].map(
    (selector) => document.querySelector(selector)?.getBoundingClientRect() as DOMRect,
  );
  // A precision of -1 accepts a difference below 5 px, so the height of one line may vary a little
  // with the font.
  expect(fixed?.height).toBeCloseTo(20, -1);
  expect(open?.bottom, 'where the column ends').toBe(600);
  // The canvas asks for 3000 px, yet the trend gets the 600 of the area.
  expect(trend?.height).toBe(600);
});
