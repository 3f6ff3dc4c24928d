import ko, { type MaybeObservable } from 'knockout';
import { askStation } from '#core/interop/askStation.ts';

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
    const tell = (message: string | null) =>
      askStation('MessageZoneText', (station) => station.showMessageZoneText(message));
    screen.onclick = () => tell(text);
    screen.style.display = isVisible ? '' : 'none';
    tell(isVisible ? text : '');
  }
}

/** One for the page. */
function createScreen(): HTMLElement {
  const screen = document.createElement('div');
  screen.className = 'translucentScreen';
  document.body.append(screen);
  return screen;
}
