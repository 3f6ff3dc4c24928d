import { SidePane, type SidePaneState } from './SidePane.ts';

/** Sizes are in pixels. */
export interface PaneState {
  eastClosed: boolean;
  eastSize: number;
  westClosed: boolean;
  westSize: number;
}

/** As a display has stored it. */
type StoredPaneState = { [Name in keyof PaneState]?: PaneState[Name] | null };

const SIDE_PANE_SIZE = 280;

/** The element that holds the panes: its children with the classes "ui-layout-north", "-center" and so on. */
export function layOutPage(): HTMLElement {
  const page = document.getElementById('Page');
  if (!page) throw new Error('The page has no element "Page"');
  page.classList.add('ui-layout');
  return page;
}

/** Divides a page into a fixed header, the centre, and two panes beside it that can be closed. */
export class LayoutManager {
  private static panes: Record<'east' | 'west', SidePane> | undefined;

  /** The first call counts. */
  static initialise(previousState: StoredPaneState | null = null): void {
    if (LayoutManager.panes) return;
    const page = layOutPage();
    const { eastClosed, eastSize, westClosed, westSize } = previousState ?? {};
    const state = (isClosed?: boolean | null, size?: number | null): SidePaneState => ({
      isClosed: isClosed ?? true,
      size: size ?? SIDE_PANE_SIZE,
    });
    LayoutManager.panes = {
      east: new SidePane(page, 'east', state(eastClosed, eastSize)),
      west: new SidePane(page, 'west', state(westClosed, westSize)),
    };
  }

  static getState(): PaneState | null {
    if (!LayoutManager.panes) return null;
    const east = LayoutManager.panes.east.getState();
    const west = LayoutManager.panes.west.getState();
    return {
      eastClosed: east.isClosed,
      eastSize: east.size,
      westClosed: west.isClosed,
      westSize: west.size,
    };
  }

  /** The style sheet keeps the centre's content in its place, also when data change it. */
  static initInnerLayout(): void {}
}
