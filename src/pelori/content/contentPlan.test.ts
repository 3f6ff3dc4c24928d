import { expect, test } from 'vitest';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { planContent } from './contentPlan.ts';

const part = (type: string, column?: unknown, order?: unknown, more = {}) => ({
  type,
  column,
  order,
  ...more,
});

test.each([
  {
    name: 'parameters by column and order, what is related below them',
    context: { relatedLabel: 'Related' },
    parts: [
      part('parameters', '1', 2),
      part('card', 7),
      part('parameters', 1, '1'),
      part('parameters', 2, 1),
      part('relationshipsTable', 3),
    ],
    plan: [
      { numColumns: 4, columns: [[2, 0], [3]] },
      { label: 'Related', columns: [[4], [1]] },
    ],
  },
  {
    name: 'a dashboard in one block, whatever numbers are missing',
    context: { layout: 'Dashboard', columns: '3', relatedLabel: 'Related' },
    parts: [
      part('card', 9),
      part('parameters', 1),
      part('notificationList', 5),
      part('card', 9),
      part('card'),
    ],
    plan: [{ numColumns: 3, columns: [[4], [1], [2], [0, 3]] }],
  },
  {
    name: 'a trend has its place in its own definition',
    context: { layout: 'mixed' },
    parts: [part('parameters', 2), part('trend', 1, 1, { trendDefinition: { column: 3, order: 1 } })],
    plan: [{ numColumns: 0, columns: [[0], [1]] }],
  },
])('$name', ({ context, parts, plan }) => {
  const planned = planContent(parts as PagePart[], context).map(({ columns, ...section }) => ({
    ...section,
    columns: columns.map((column) => column.map((place) => parts.indexOf(place as (typeof parts)[number]))),
  }));
  expect(planned).toEqual(plan);
});
