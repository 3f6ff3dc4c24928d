import { HostDictionaryDouble } from '#hosts/station/HostDictionaryDouble.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { EQUIPMENT_PAGE, isDisplayIn, resolveDisplay } from './addresses.ts';
import { Popup } from './Popup.ts';
import { StationWindow } from './StationWindow.ts';

const KEPT_ON_DISK = 'stationDictionary';
const TEMPORARY_MESSAGE_MS = 5000;
const BLINK_MS = 500;

export interface Operator {
  id: string;
  /** What they may do: 0 looks, 6 does everything. */
  level: number;
}

/** What the toolbar shows of the station. */
export interface StationView {
  /** Windows, histories or titles have changed. */
  update(): void;
  showMessage(text: string): void;
}

/** An operator station with its windows. Whoever stands at it sees it through a `StationView`. */
export class Station {
  readonly windows: StationWindow[] = [];
  current: StationWindow | undefined;
  private readonly popups = new Set<StationWindow>();
  /** Shows the display links, and lives as long as the station. */
  readonly touchPanel = new StationWindow(this);
  readonly applicationDictionary = new HostDictionaryDouble((name, value) => this.tellChange(name, value));
  readonly stationDictionary = new HostDictionaryDouble((name, value) => {
    localStorage.setItem(KEPT_ON_DISK, JSON.stringify(this.stationDictionary.entries));
    this.tellChange(name, value);
  });
  operator: Operator = { id: 'engineer', level: 6 };
  /** 0 classic, 1 dark, 2 light. */
  theme = 1;
  /** Translations by string id; where there is none, a page shows its own text. */
  texts: Readonly<Record<string, string>> = {};
  /** Under high load, displays open in tabs of their own rather than take the place of others. */
  isUnderLoad = false;
  private message = '';
  private messageTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly server: MessageBus,
    /** Holds the windows. */
    private readonly screen: HTMLElement,
    private readonly view: StationView,
  ) {
    this.stationDictionary.entries.push(...JSON.parse(localStorage.getItem(KEPT_ON_DISK) ?? '[]'));
    let isLit = false;
    setInterval(() => {
      isLit = !isLit;
      for (const window of this.allWindows) window.tick(isLit);
    }, BLINK_MS);
  }

  private get allWindows(): StationWindow[] {
    return [...this.windows, ...this.popups, this.touchPanel];
  }

  /** Every page of the station calls this before any script of its own. */
  enter(page: Window): void {
    this.allWindows.find((window) => window.page === page)?.enter(page);
  }

  openTab(url = resolveDisplay(EQUIPMENT_PAGE)): void {
    const window = new StationWindow(this);
    this.windows.push(window);
    this.screen.append(window.frame);
    this.select(window);
    window.open(url);
  }

  select(window: StationWindow): void {
    this.current = window;
    for (const { frame } of this.windows) frame.classList.toggle('isHidden', frame !== window.frame);
    this.changed();
  }

  close(window: StationWindow): void {
    const place = this.windows.indexOf(window);
    this.windows.splice(place, 1);
    window.close();
    const next = this.windows[Math.max(place - 1, 0)];
    if (next) this.select(next);
    else this.openTab();
  }

  openPopup(title: string, name: string): void {
    const window = new StationWindow(this);
    this.popups.add(window);
    new Popup(title, window.frame, () => {
      this.popups.delete(window);
      window.close();
    });
    window.open(resolveDisplay(name));
  }

  /** Shows a display in the window that the operator looks at. */
  show(name: string): void {
    if (name) this.current?.open(resolveDisplay(name));
  }

  /** What an operator types, or a page asks for: a display, or something that this station can't do. */
  execute(command: string): void {
    if (/^\S+$/.test(command)) this.openTab(resolveDisplay(command));
    else this.tell(`This station has no command ${command}`);
  }

  signOn(operator: Operator): void {
    this.operator = operator;
    for (const window of this.allWindows) window.raise('OnNvqOperatorChanged', operator.id);
  }

  /** Shows every page anew: theme and language are read when a page loads. */
  reloadPages(): void {
    for (const window of this.allWindows) window.reload();
  }

  /** Stands until there is another one. */
  setMessage(text: string): void {
    this.message = text;
    this.view.showMessage(text);
  }

  tell(text: string): void {
    this.view.showMessage(text);
    clearTimeout(this.messageTimer);
    this.messageTimer = setTimeout(() => this.view.showMessage(this.message), TEMPORARY_MESSAGE_MS);
  }

  changed(): void {
    this.view.update();
  }

  /** A window has arrived at a display; the touch panel follows the one that the operator looks at. */
  shown(window: StationWindow): void {
    window.frame.title = window.title;
    this.changed();
    if (window !== this.current || !window.url) return;
    const url = new URL(window.url);
    url.searchParams.set('dest', 'touchpanel');
    this.touchPanel.raise('OnNvqTransitionComplete', url.href);
  }

  /** Whether the operator looks at the display that an address leads to. */
  isShowing(name: string): boolean {
    return this.current?.url !== undefined && isDisplayIn(resolveDisplay(name), this.current.url);
  }

  forgetState(key: string | null): void {
    const isKept = this.applicationDictionary.entries.some(({ Name }) => Name === key);
    if (key && isKept) this.applicationDictionary.Remove(key);
  }

  whileBusy<Result>(call: () => Result): Result {
    const dictionaries = [this.applicationDictionary, this.stationDictionary];
    for (const dictionary of dictionaries) dictionary.isBusy = true;
    try {
      return call();
    } finally {
      for (const dictionary of dictionaries) dictionary.isBusy = false;
    }
  }

  private tellChange(name: string, value: unknown): void {
    for (const window of this.allWindows) {
      window.raiseOnPage('OnDictionaryValueChanged', {
        OnDictionaryValueChanged_ItemName: name,
        OnDictionaryValueChanged_ItemValue: value,
      });
    }
  }
}
