import ko from 'knockout';
import menu from '#limitstrend/templates/menu.html?raw';
import type { MenuEntry } from '#limitstrend/viewmodels/MenuEntry.ts';

/** The value of a `dropDown` binding. */
interface DropDownOptions {
  entries: ko.ObservableArray<MenuEntry>;
  choose(this: unknown, id: number): void;
  /** What the host takes for the current choice; otherwise the selected entry's label. */
  current?: ko.MaybeSubscribable<string | null | undefined>;
  /** Called before the menu opens or the host reads it. */
  prepare?(): void;
  point?: ko.Observable<string | null>;
  /** Makes the button the selection context, where the element around it has an editor, too. */
  isOwnContext?: boolean;
  /** For a site's styles: a class of the menu, and whether its selected entry has none. */
  menuClass?: string;
  isPlain?: boolean;
}

const KEY_STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/**
 * Makes the binding `dropDown` known: it gives a button its menu, and the host the menu as a selection context of the
 * element around both. Entries are in the page only while the menu is open.
 */
export function installDropDown(): void {
  ko.bindingHandlers.dropDown ??= { init: createMenu };
}

function createMenu(
  toggle: HTMLButtonElement,
  valueAccessor: () => DropDownOptions,
  allBindings: ko.AllBindings,
  viewModel: object,
  context: ko.BindingContext,
): void {
  const options = valueAccessor();
  const { entries, isPlain, menuClass } = options;
  const choose = (id: number) => options.choose.call(viewModel, id);
  const prepare = () => options.prepare?.call(viewModel);
  ko.bindingHandlers.SelectionContext?.init?.(
    options.isOwnContext ? toggle : toggle.parentElement,
    () => ({
      Type: 'List-Values',
      CurrentValue: () =>
        ko.unwrap(valueAccessor().current) ?? entries().find(({ selected }) => selected)?.label,
      SetValue: choose,
      ListValuePairs: () => {
        prepare();
        return entries();
      },
      PointName: options.point,
    }),
    allBindings,
    viewModel,
    context,
  );

  const shown = ko.observable<readonly MenuEntry[]>([]);
  const list = addList(toggle);
  if (menuClass) list.classList.add(menuClass);
  let isByMouse = false;
  // The host shows the choices of what has the focus, so the mouse leaves it on the button.
  const showSelected = () => {
    const entry = selectedEntry(list);
    if (isByMouse && document.activeElement === toggle) entry?.scrollIntoView({ block: 'nearest' });
    else entry?.focus();
  };
  list.addEventListener('mousedown', (event) => event.preventDefault());
  // The button belongs to the menu: a press on it would otherwise count as one beside the menu, and close it before
  // the click opens it again.
  toggle.popoverTargetElement = list;
  toggle.addEventListener('click', (event) => {
    event.preventDefault();
    isByMouse = event.detail > 0;
    if (list.togglePopover({ source: toggle })) showSelected();
  });
  list.addEventListener('beforetoggle', ({ newState }) => {
    if (newState !== 'open') return;
    prepare();
    shown(entries());
  });
  list.addEventListener('toggle', ({ newState }) => {
    if (newState === 'open') return;
    shown([]);
    // Only who works by keyboard needs to find the focus here.
    if (document.activeElement === toggle && !toggle.matches(':focus-visible')) toggle.blur();
  });
  list.addEventListener('keydown', (event) => moveFocus(list, event));
  toggle.addEventListener('keydown', (event) => {
    if (list.matches(':popover-open')) {
      moveFocus(list, event);
    } else if (event.key === 'ArrowDown') {
      event.preventDefault();
      toggle.click();
    }
  });
  // Entries that arrive late show too.
  const following = entries.subscribe((later) => {
    if (!list.matches(':popover-open')) return;
    shown(later);
    showSelected();
  });
  ko.utils.domNodeDisposal.addDisposeCallback(list, () => following.dispose());
  ko.applyBindings(
    {
      shown,
      isPlain,
      choose: ({ id }: MenuEntry) => {
        list.hidePopover();
        choose(id);
      },
    },
    list,
  );
}

/** Puts an empty menu beside the button that opens and closes it. */
function addList(toggle: HTMLButtonElement): HTMLElement {
  const list = document.createElement('ul');
  list.className = 'dropdown-menu';
  list.role = 'menu';
  list.popover = 'auto';
  list.innerHTML = menu;
  toggle.after(list);
  toggle.ariaHasPopup = 'menu';
  return list;
}

function selectedEntry(list: HTMLElement): HTMLElement | null {
  return list.querySelector<HTMLElement>('[aria-checked="true"]') ?? list.querySelector('button');
}

function moveFocus(list: HTMLElement, event: KeyboardEvent): void {
  // The focus goes back to the button first, and from there to its neighbour.
  if (event.key === 'Tab') list.hidePopover();
  const buttons = [...list.querySelectorAll('button')];
  const present = buttons.indexOf(document.activeElement as HTMLButtonElement);
  const step = KEY_STEPS[event.key];
  const next = step ? present + step : { Home: 0, End: buttons.length - 1 }[event.key];
  if (next == null) return;
  event.preventDefault();
  const isFromButton = step && present < 0;
  (isFromButton ? selectedEntry(list) : buttons.at(next % buttons.length))?.focus();
}
