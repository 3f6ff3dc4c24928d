/*
 * Measures what a custom element costs over bare DOM writes. measure builds two equal lists of
 * zk-alpha elements and lets withoutScript turn the second into plain copies, whose text nodes it
 * keeps. compare then runs one job per list in each round, and both derive the same values and
 * qualities from their own counters. At the end the classes and texts of the two lists must be
 * equal, or the ratio would compare different work.
 */
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { compare, type Ratio } from './compare.ts';
import { withoutScript } from './withoutScript.ts';

const COUNT = 500;
const QUALITIES = [
  { word: '704', name: 'quality-ok' },
  { word: '524', name: 'quality-badvalue' },
] as const;

/** Runs in a page: half of its elements get attributes, the other half have their parts written by hand. */
export async function measure(): Promise<Ratio[]> {
  AlphanumericElement.registerwithQuality();
  const [elements, others] = [createElements(), createElements()];
  await Promise.all([...elements, ...others].map((element) => element.updateComplete));
  const written = withoutScript(others);
  // The text nodes are looked up before the timing starts, so the job by hand pays only for
  // writing.
  const parts = written.map((element) => ({
    element,
    value: element.querySelector('.value')?.firstChild as Text,
  }));

  let round = 0;
  let roundByHand = 0;
  const result = await compare(
    `${COUNT} alphanumeric elements with a new value and quality, laid out / written by hand`,
    1.5,
    async () => {
      // The first round takes index 1, '524', because the elements start with index 0: the quality
      // thus changes in each round.
      const { word } = QUALITIES[++round % 2] as (typeof QUALITIES)[number];
      elements.forEach((element, index) => {
        element.setAttribute('value', String(index * 1.37 + round));
        element.setAttribute('quality', word);
      });
      await elements.at(-1)?.updateComplete;
      layOut();
    },
    () => {
      // Operands are evaluated from left to right: at 0 this gives old = quality-ok and, after the
      // increment, current = quality-badvalue.
      const [old, current] = [QUALITIES[roundByHand % 2], QUALITIES[++roundByHand % 2]];
      parts.forEach(({ element, value }, index) => {
        value.nodeValue = (index * 1.37 + roundByHand).toFixed(2);
        element.classList.replace(old?.name ?? '', current?.name ?? '');
      });
      layOut();
    },
  );
  const look = (list: HTMLElement[]) =>
    list.map(({ className, textContent }) => `${className} ${textContent}`);
  if (String(look(elements)) !== String(look(written))) throw new Error('The two halves differ');
  return [result];
}

function createElements(): AlphanumericElement[] {
  const list = document.body.appendChild(document.createElement('div'));
  list.style.cssText = 'contain: content; display: grid; grid-template-columns: repeat(10, 8rem)';
  return Array.from({ length: COUNT }, () => {
    const element = document.createElement('zk-alpha') as AlphanumericElement;
    element.setAttribute('units', 'kPa');
    element.setAttribute('value', '0');
    element.setAttribute('quality', QUALITIES[0].word);
    return list.appendChild(element);
  });
}

function layOut(): number {
  // Reading offsetHeight makes the browser lay out at once, so that this work falls within the
  // timed job.
  return document.body.offsetHeight;
}
