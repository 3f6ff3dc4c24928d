import { askStation } from '#core/interop/askStation.ts';
import { popupFactory, type StationPopup } from '#core/interop/PopupFactory.ts';
import { log } from '#pelori/page/log.ts';

/** A station display inside the page. Distances are in pixels of the page. */
export class EmbeddedPopupWindow {
  private _isVisible = true;

  private constructor(private readonly _popupWindow: StationPopup) {}

  /** Null outside the station, or when the station refuses. */
  static Create(
    url: string,
    left: number,
    top: number,
    width: number,
    height: number,
  ): EmbeddedPopupWindow | null {
    const factory = popupFactory();
    if (!factory) {
      log.error`EmbeddedPopupWindow::Create | NVQPopupBehavior is required to create popup windows`;
      return null;
    }
    const popup = askStation('CreateEmbeddedPopupWindow', () =>
      factory.CreateEmbeddedPopupWindow(url, document, left, top, width, height),
    );
    if (!popup) {
      log.error`EmbeddedPopupWindow::Create | Failed to create embedded popup window | URL=${url}`;
      return null;
    }
    log.info`EmbeddedPopupWindow::Create | Embedded popup window created | URL=${url} | left=${left}, top=${top}, width=${width}, height=${height}`;
    return new EmbeddedPopupWindow(popup);
  }

  setPosition(left: number, top: number, width: number, height: number): void {
    log.debug`EmbeddedPopupWindow::setPosition | left=${left}, top=${top}, width=${width}, height=${height}`;
    askStation('SetPosition', () => this._popupWindow.SetPosition(left, left + width, top, top + height));
  }

  setVisible(visible: boolean): void {
    if (visible === this._isVisible) return;
    log.debug`EmbeddedPopupWindow::setVisible | visible=${visible}`;
    askStation('SetVisible', () => {
      this._popupWindow.SetVisible(visible);
      this._isVisible = visible;
    });
  }

  close(): void {
    log.debug`EmbeddedPopupWindow::close`;
    askStation('Close', () => this._popupWindow.Close());
  }
}
