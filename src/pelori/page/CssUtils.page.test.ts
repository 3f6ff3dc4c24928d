import { expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { CssUtils } from './CssUtils.ts';

test.each([
  [0, 0],
  [1, 1.05],
  [3, 3.15],
  [7, 7.35],
  [20, 21],
])('%i characters take %f rem', (count, width) => {
  expect(CssUtils.numberOfCharsToSansSerifRemUnits(count)).toBe(width);
});

test('links a style sheet once and tells when it has loaded', async () => {
  const warnings = logLines('warn');
  const path = 'data:text/css,.linked{color:red}';
  await new Promise<void>((resolve) => CssUtils.addStyleSheet(path, resolve));
  const again = vi.fn();
  CssUtils.addStyleSheet(path, again);
  CssUtils.addStyleSheet('');
  expect(document.querySelectorAll('link[href^="data:text/css"]')).toHaveLength(1);
  expect(warnings).toEqual([`CssUtils::addStyleSheet | ${path} already added to page`]);
  expect(again).not.toHaveBeenCalled();

  CssUtils.addStyleSheet('shapes\\pump "1".css');
  CssUtils.addStyleSheet('shapes/pump "1".css');
  expect(warnings).toHaveLength(2);
});

test('sums offsets up to the nearest positioned ancestor', () => {
  document.body.innerHTML = `
    <div style="position: absolute; top: 100px; left: 100px">
      <table style="margin: 7px 0 0 9px; border-spacing: 0"><tr><td style="padding: 3px">
        <div id="inner" style="height: 5px"></div>
      </td></tr></table>
    </div>`;
  const inner = document.getElementById('inner') as HTMLElement;
  expect(CssUtils.getOffsetPosition(inner)).toEqual({ top: 10, left: 12 });
});
