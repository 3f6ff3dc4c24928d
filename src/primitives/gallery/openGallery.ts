/*
 * Builds a page from the shelves: each specimen becomes an element in a figure, once for each
 * ground, and is fed through attributes alone. The environment is set up and the elements are
 * registered before any is created. Afterwards timers keep the page moving, one for blinking and
 * one for each living element, while listeners answer the elements' events in place of an
 * application.
 */
import { AlarmIconElement } from '#primitives/components/alarmicon/AlarmIconElement.ts';
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';
import { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import { FilterTabsElement } from '#primitives/components/filtertabs/FilterTabsElement.ts';
import { LedElement } from '#primitives/components/led/LedElement.ts';
import { MessageIconElement } from '#primitives/components/messageicon/MessageIconElement.ts';
import { NotificationElement } from '#primitives/components/notifications/NotificationElement.ts';
import { DonutElement } from '#primitives/components/radial-components/donut/DonutElement.ts';
import { RadialGaugeElement } from '#primitives/components/radial-components/radial-gauge/RadialGaugeElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { StatusIconElement } from '#primitives/components/statusicon/StatusIconElement.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import { SHELVES, type Specimen } from './shelves.ts';

/**
 * Time between two switches, so a full cycle of on and off takes 1000 ms.
 */
const BLINK_MS = 500;
const UPDATE_MS = 1000;
const GOOD = 0x2c0;
/**
 * An option's value is its index here, and the list specimens in shelves.ts count on it: '1' is
 * Automatic, '3' is the long text, and '9' is deliberately none of them.
 */
const OPTIONS = ['Manual', 'Automatic', 'Cascade', 'Waiting for the permission of the downstream station'];

/** Shows every element in every state that matters, on dark and on light ground. */
export function openGallery(page: HTMLElement, iconSheet?: string): void {
  // Goes first because constructors read from it, as StatusIconElement does with the logger.
  Environment.register(null, null, iconSheet);
  for (const element of [AlphanumericElement, CheckboxElement, ComboboxElement, LedElement]) {
    element.registerwithQuality();
  }
  for (const element of [
    AlarmIconElement,
    DonutElement,
    FilterTabsElement,
    MessageIconElement,
    NotificationElement,
    RadialGaugeElement,
    StatusIconElement,
  ]) {
    element.register();
  }
  page.append(
    create('h1', {}, 'Elements'),
    ...SHELVES.flatMap(({ title, tag, specimens }) => [
      create('h2', {}, `${title} (${tag})`),
      create(
        'div',
        { class: 'grounds' },
        ...['dark', 'light'].map((theme) =>
          create('div', { 'data-theme': theme }, ...specimens.map((specimen) => show(tag, specimen))),
        ),
      ),
    ]),
  );
  let blink = false;
  // One event on the document serves the whole page, which keeps its icons in step. The first one,
  // after 500 ms, carries true.
  setInterval(() => {
    blink = !blink;
    document.dispatchEvent(new CustomEvent('BlinkEvent', { detail: blink }));
  }, BLINK_MS);
}

function show(tag: string, { caption, attributes, style = '', alive }: Specimen): HTMLElement {
  const element = create(tag, { style });
  // As the application does: it takes what the operator entered, and offers a list's options when asked.
  element.addEventListener('change', ({ detail }: CustomEventInit<ValueChangeDetail>) => {
    // A plain change event, such as one bubbling up from a native input, has no detail and is
    // passed over. A switch reports 1 for on, which is written back as 'true', anything else as
    // 'false'.
    if (detail)
      element.setAttribute(
        'value',
        String(tag === 'zk-checkbox' ? detail.inputValue === 1 : detail.inputValue),
      );
  });
  element.addEventListener('getOptionList', () => {
    const options = (element as ComboboxElement).getOptions();
    if (!options) return;
    // Emptied first, or each request would append the four options again.
    options.length = 0;
    for (const [index, option] of OPTIONS.entries()) options.add(new Option(option, `${index}`));
  });
  const write = (changed: Specimen['attributes']) => {
    for (const [name, value] of Object.entries(changed)) {
      element.setAttribute(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
  };
  // The specimen's attributes come last, so its own quality or label wins over these defaults.
  write({ quality: GOOD, label: caption, ...attributes });
  // Each ground has its own element and timer, so the two copies show different numbers.
  if (alive) setInterval(() => write(nextValue(attributes)), UPDATE_MS);
  return create('figure', {}, element, create('figcaption', {}, caption));
}

/** Numbers of changing length, so that whatever jumps is seen. */
function nextValue({ value, values }: Specimen['attributes']): Specimen['attributes'] {
  // Spread evenly over the powers of ten, from 0.1 to just under 1000: a random 0.5 gives 10 ** 2
  // / 10 = 10.
  const number = 10 ** (4 * Math.random()) / 10;
  if (value != null) return { value: number };
  // The colors are kept, so that only the sizes of the parts change.
  if (Array.isArray(values))
    return { values: values.map(({ color }) => ({ color, value: 100 * Math.random() })) };
  return { gaugevalue: 100 * Math.random() };
}

/**
 * Strings among the children become text nodes and are never parsed as markup.
 */
function create(
  tag: string,
  attributes: Record<string, string>,
  ...children: (Node | string)[]
): HTMLElement {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.append(...children);
  return element;
}
