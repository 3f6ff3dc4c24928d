/** A window of the station that lies over a page. */
export interface StationPopup {
  SetPosition(left: number, right: number, top: number, bottom: number): void;
  SetVisible(isVisible: boolean): void;
  Close(): void;
}

/** The object that the station's display pages declare for their popups. */
export interface PopupFactory {
  CreateEmbeddedPopupWindow(
    url: string,
    document: Document,
    left: number,
    top: number,
    width: number,
    height: number,
  ): StationPopup | null | undefined;
}

export function popupFactory(): PopupFactory | undefined {
  return (globalThis as { NVQPopupBehavior?: PopupFactory }).NVQPopupBehavior;
}
