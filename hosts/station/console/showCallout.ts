import { raiseStationElementEvent } from '#hosts/station/pageElements.ts';
import type { StationWindow } from './StationWindow.ts';

interface Callout {
  message: string;
  type: number;
  /** Seconds; 0 to wait for the operator. */
  timeout: number;
}

/** The answers by the callout's type; one that only tells something has a button that closes it. */
const ANSWERS: readonly (readonly [answer: string, text: string][])[] = [
  [
    ['O', 'OK'],
    ['C', 'Cancel'],
  ],
  [
    ['Y', 'Yes'],
    ['N', 'No'],
  ],
];
const CLOSE = [['', 'Close']] as const;

/** Asks the operator beside an element of a page, which hears when there is an answer. */
export function showCallout(
  { frame }: StationWindow,
  element: Element,
  { message, type, timeout }: Callout,
  onAnswer: (answer: string) => void,
): void {
  // The page hears only the answer to its latest question.
  document.querySelector('.callout')?.remove();
  const callout = document.createElement('dialog');
  callout.className = 'callout';
  callout.role = 'alertdialog';
  callout.ariaLabel = message;
  callout.append(Object.assign(document.createElement('p'), { textContent: message }));
  for (const [answer, textContent] of ANSWERS[type] ?? CLOSE) {
    const button = Object.assign(document.createElement('button'), { textContent });
    button.addEventListener('click', () => {
      callout.remove();
      onAnswer(answer);
      raiseStationElementEvent(element, 'OnCalloutResponse', {});
    });
    callout.append(button);
  }
  document.body.append(callout);
  callout.show();

  const page = frame.getBoundingClientRect();
  const { left, top } = element.getBoundingClientRect();
  callout.style.left = `${Math.min(page.left + left, innerWidth - callout.offsetWidth)}px`;
  callout.style.top = `${Math.max(page.top + top - callout.offsetHeight, 0)}px`;
  if (timeout > 0) setTimeout(() => callout.remove(), timeout * 1000);
}
