/*
 * Puts the value elements into a page and checks what a screen reader and the layout get from
 * them. Registration comes first, then each test fills the body anew, waits for updateComplete and
 * reads attributes, classes, computed styles or edges from the result. The quality goes in as a
 * number in an attribute and is expected back as a class, a description or generated content.
 */
import { beforeAll, expect, test } from 'vitest';
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';
import { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import { LedElement } from '#primitives/components/led/LedElement.ts';

/**
 * Expected to give both 'editable' and 'quality-bad', so one number covers the two state classes
 * that the class test looks for.
 */
const BAD = 0x308;
const GOOD = 0x3c0;

beforeAll(() => {
  for (const element of [AlphanumericElement, CheckboxElement, ComboboxElement, LedElement])
    element.register();
});

// Units come before the quality, joined by a comma, and whatever is empty is left out. With
// nothing to tell, the description is an empty string and not a missing attribute, which would
// read as null here.
test.each([
  { tag: 'zk-alpha', attributes: { units: 'kPa', quality: GOOD }, description: 'kPa' },
  { tag: 'zk-alpha', attributes: { units: 'kPa', quality: BAD }, description: 'kPa, bad quality' },
  { tag: 'zk-checkbox', attributes: { quality: BAD }, description: 'bad quality' },
  { tag: 'zk-combobox', attributes: { quality: GOOD }, description: '' },
])(
  'the field of $tag has the name of its value, then $description',
  async ({ tag, attributes, description }) => {
    const element = document.createElement(tag) as AlphanumericElement;
    for (const [name, value] of Object.entries({ label: 'Set Point', ...attributes }))
      element.setAttribute(name, String(value));
    document.body.replaceChildren(element);
    await element.updateComplete;
    const field = element.querySelector('input, select');
    expect(field?.getAttribute('aria-label')).toBe('Set Point');
    expect(field?.getAttribute('aria-description')).toBe(description);
  },
);

test.each(['zk-alpha', 'zk-checkbox', 'zk-combobox', 'zk-led'])(
  'a page that writes the classes of %s changes nothing of what they tell',
  async (tag) => {
    document.body.innerHTML = `<${tag} class="a" value="1" quality="${BAD}"></${tag}>`;
    const element = document.body.firstElementChild as AlphanumericElement;
    await element.updateComplete;
    // What the element added by itself, taken as the reference for the two rewrites of the class
    // below.
    const state = [...element.classList].filter((name) => name !== 'a');
    expect(state).toEqual(expect.arrayContaining(['editable', 'quality-bad']));
    const field = element.querySelector('input');
    // Stands for an operator's entry that isn't sent yet. It must outlast the rewriting of the
    // class, so that must not reset the field. The lamp may have no input, hence the condition.
    if (field) Object.assign(field, { value: '2', checked: true });
    // The page's 'b' replaces its 'a', but its 'quality-ok' must not get through beside or instead
    // of 'quality-bad'.
    element.className = 'b quality-ok';
    expect([...element.classList].sort()).toEqual(['b', ...state].sort());
    element.removeAttribute('class');
    expect([...element.classList].sort()).toEqual(state.sort());
    await element.updateComplete;
    if (field) expect(field).toMatchObject({ value: '2', checked: true });
    element.setAttribute('quality', String(GOOD));
    await element.updateComplete;
    expect(element.className).not.toContain('quality-bad');
  },
);

test('a screen reader tells the quality after the value, where there is something to tell', async () => {
  document.body.innerHTML = `<zk-alpha value="1" quality="${BAD}"></zk-alpha><zk-alpha value="1" quality="${GOOD}"></zk-alpha>
    <i class="valueText quality-offscan">1</i><i class="valueText quality-ok">1</i>`;
  await document.querySelector<AlphanumericElement>('zk-alpha + zk-alpha')?.updateComplete;
  const told = [...document.querySelectorAll('.value, .valueText')].map(
    (value) => getComputedStyle(value, '::after').content,
  );
  // In document order: two elements, then two plain texts. The part after the slash is the
  // alternative text of the generated content, so nothing is seen of it; 'none' means that no rule
  // matched.
  expect(told).toEqual(['"" / ", bad quality"', 'none', '"" / ", off scan"', 'none']);
});

test('units go to the next line where there is no room for them, and never over what stands beside them', async () => {
  document.body.innerHTML = `<div style="width: 8em"><zk-alpha value="12345678.9" units="E3M3/D"></zk-alpha></div>`;
  const [place, element] = document.querySelectorAll<AlphanumericElement>('div, zk-alpha');
  await element?.updateComplete;
  const right = (part: Element | null | undefined) => part?.getBoundingClientRect().right;
  expect(right(element?.querySelector('.units'))).toBeLessThanOrEqual(right(place) ?? 0);
});
