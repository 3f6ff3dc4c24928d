import ko from 'knockout';
import { expect, test } from 'vitest';
import { DataTableUtils } from './DataTableUtils.ts';

test('draws the visible columns of a row and releases the row that it replaces', () => {
  document.body.innerHTML = `
    <script type="text/html" id="text"><b data-bind="text: value"></b></script>
    <script type="text/html" id="input"><input data-bind="value: value"></script>
    <table><tbody><tr><td>kept</td></tr><tr><td data-bind="text: old"></td></tr></tbody></table>
    <table><tbody><tr id="new"><td></td><td></td></tr></tbody></table>`;
  const table = document.querySelector('table') as HTMLTableElement;
  const old = ko.observable('old');
  ko.applyBindings({ old }, table);
  const row = document.getElementById('new') as HTMLTableRowElement;
  const columns = [{ originalIndex: 0 }, { originalIndex: 2 }];
  const cells = [
    { VIEW_TEMPLATE_NAME: 'text', value: ko.observable('P1') },
    { VIEW_TEMPLATE_NAME: 'text', value: ko.observable('hidden') },
    { VIEW_TEMPLATE_NAME: 'input', value: ko.observable('7') },
  ];
  const context = ko.contextFor(table);
  const tableContext = context.createChildContext({ getVisibleColumnDefinition: () => columns });

  DataTableUtils.renderRow(row, cells, 1, table, tableContext);
  expect(table.textContent?.trim()).toBe('kept');
  expect(old.getSubscriptionsCount()).toBe(0);
  cells[0]?.value('P2');
  expect(row.textContent).toBe('P2');
  expect(row.querySelector('input')?.value).toBe('7');
});
