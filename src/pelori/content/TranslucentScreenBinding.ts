import ko, { type MaybeObservable } from 'knockout';
import { StationAutomation } from '#core/interop/StationAutomation.ts';

interface Screen {
  visible: MaybeObservable<boolean>;
  message: MaybeObservable<string | null>;
}

/** Keeps the operator from acting on a page whose console is degraded, and says why in the station's message zone. */
export class TranslucentScreenBinding {
  static update(_element: HTMLElement, valueAccessor: () => MaybeObservable<Screen>): void {
    const { visible, message } = ko.unwrap(valueAccessor());
    const isVisible = ko.unwrap(visible) === true;
    const text = ko.unwrap(message);
    const screen = document.querySelector<HTMLElement>('.translucentScreen') ?? createScreen();
    screen.onclick = () => StationAutomation.showMessageZoneText(text);
    screen.style.display = isVisible ? '' : 'none';
    StationAutomation.showMessageZoneText(isVisible ? text : '');
  }
}

/** One for the page. */
function createScreen(): HTMLElement {
  const screen = document.createElement('div');
  screen.className = 'translucentScreen';
  document.body.append(screen);
  return screen;
}
