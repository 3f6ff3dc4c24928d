import { throttle } from '#core/utils/throttle.ts';

const SCROLL_INTERVAL_MS = 100;

/** Turning a phone lays the display out anew: what stood at the top of the scrolled area comes back there. */
export function keepPlace(): void {
  let restore = () => {};
  let width = window.innerWidth;
  let isRestored = false;
  const remember = throttle((area: Element) => {
    const place = topmost(area);
    const distance = distanceFrom(area, place);
    restore = () => {
      if (place.isConnected) area.scrollTop += distanceFrom(area, place) - distance;
    };
  }, SCROLL_INTERVAL_MS);
  document.addEventListener(
    'scroll',
    ({ target }) => {
      // Turned back, the phone shows the same again, though a row has more or fewer things in between.
      if (!isRestored && target instanceof Element) remember(target);
      isRestored = false;
    },
    { capture: true, passive: true },
  );
  window.addEventListener('resize', () => {
    // The phone's keyboard takes of the height only.
    if (window.innerWidth === width) return;
    width = window.innerWidth;
    isRestored = true;
    restore();
  });
}

/** The first thing that begins in sight; inside one that reaches beyond the top, the first of its parts. */
function topmost(area: Element): Element {
  let place = area;
  do {
    const next = [...place.children].find(
      (part) => distanceFrom(area, part) + part.clientHeight > 0 && scrollsAlong(part),
    );
    if (!next) return place;
    place = next;
  } while (distanceFrom(area, place) < 0);
  return place;
}

function scrollsAlong(element: Element): boolean {
  return element.clientHeight > 0 && ['static', 'relative'].includes(getComputedStyle(element).position);
}

function distanceFrom(area: Element, place: Element): number {
  return place.getBoundingClientRect().top - area.getBoundingClientRect().top;
}
