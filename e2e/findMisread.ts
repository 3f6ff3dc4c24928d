import type { Page } from 'playwright';

/** The numbers in a page's window that read as others, since some of their characters are cut off or covered. */
export function findMisread(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    // Numbers find their places in the frames after they came or the page got another width.
    for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
    const character = document.createRange();
    const isSeen = (text: Node, index: number): boolean => {
      character.setStart(text, index);
      character.setEnd(text, index + 1);
      const { left, width, top, height } = character.getBoundingClientRect();
      return [0.3, 0.7].every(
        (part) => document.elementFromPoint(left + part * width, top + height / 2) === text.parentElement,
      );
    };
    return [...document.querySelectorAll('zk-alpha, zk-donut')].flatMap((element) => {
      const texts = [...element.querySelectorAll('.value, .units, text')].flatMap((part) =>
        part.firstChild && part.checkVisibility() ? part.firstChild : [],
      );
      const written = texts.map(({ textContent }) => textContent).join(' ');
      const seen = texts
        .map((text) => [...(text.textContent ?? '')].filter((_, index) => isSeen(text, index)).join(''))
        .join(' ');
      const section = element.closest('section')?.querySelector('.title')?.textContent;
      return seen === written ? [] : `${section}: ${written} reads "${seen}"`;
    });
  });
}
