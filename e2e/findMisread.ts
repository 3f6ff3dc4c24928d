import type { Page } from 'playwright';

/** The numbers in a page's window that read as others, or not at all, since something cuts them off or covers them. */
export function findMisread(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    // Numbers find their places in the frames after they came or the page got another width.
    for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
    const isSeen = (place: Element | Range, owner: Element): boolean => {
      const { left, width, top, height } = place.getBoundingClientRect();
      return [0.2, 0.8].every(
        (part) => document.elementFromPoint(left + part * width, top + height / 2) === owner,
      );
    };
    const character = document.createRange();
    const read = (part: Element): { written: string; seen: string } => {
      // A field that is seen whole shows by itself where its text is cut off.
      if (part instanceof HTMLInputElement) {
        return { written: part.value, seen: isSeen(part, part) ? part.value : '' };
      }
      const written = part.textContent ?? '';
      const seen = [...written].filter((_, index) => {
        character.setStart(part.firstChild as Text, index);
        character.setEnd(part.firstChild as Text, index + 1);
        return isSeen(character, part);
      });
      return { written, seen: seen.join('') };
    };
    return [...document.querySelectorAll('zk-alpha, zk-donut')].flatMap((element) => {
      // A narrow table leaves out its last columns.
      if (!element.checkVisibility()) return [];
      const parts = [...element.querySelectorAll('.value, .units, input, text')]
        .filter((part) => part.checkVisibility())
        .map(read);
      const written = parts.map((part) => part.written).join(' ');
      const seen = parts.map((part) => part.seen).join(' ');
      const section = element.closest('section')?.querySelector('.title')?.textContent;
      return seen.trim() && seen === written ? [] : `${section}: ${written} reads "${seen}"`;
    });
  });
}
