// biome-ignore lint/style/noRestrictedImports: every call here tells the trend's own log why it failed
import { StationServices } from '#core/interop/StationServices.ts';
import { SorvikUtils, type StationPage } from '#core/utils/SorvikUtils.ts';
import { PointBrowserIdEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';

/** Receives the name of the picked point; null when something else was picked. */
export type PointSelectedCallback = (name: string | null) => void;

type NotifyEvent = Event & { getAttribute(name: string, flags: number): unknown };

/** The host then tells names apart by case. */
const CASE_SENSITIVE = 1;

/** Lets the operator pick a point in the host's point browser. Without a host it only logs. */
export class LimitsTrendPointBrowserWrapper {
  /** The page has one dialog: what is picked there is for whoever opened it last. */
  private static opener: LimitsTrendPointBrowserWrapper | null = null;

  private pointBrowserDialog: { visible: boolean } | null = null;
  private pointSelectedCallback: PointSelectedCallback | null = null;
  private page: StationPage | null = null;
  /** The host can't be called again before its own call has returned. */
  private readonly onNotify = (event: Event) => {
    setTimeout(() => this.onPointSelected(event as NotifyEvent));
  };
  private readonly log = trendLog(this._logger);

  constructor(private readonly _logger: LimitsTrendLogger) {
    this.attempt('constructor .. error resolving PointBrowserDialog', () => {
      this.pointBrowserDialog = StationServices.getDictionary().Item('BrowserDialog').Value;
      const page = SorvikUtils.getPage();
      if (!page?.attachEvent) throw new Error('The page has no station events');
      page.attachEvent('onuserobjectnotify', this.onNotify);
      this.page = page;
    });
  }

  show(pointSelectedCallback: PointSelectedCallback): void {
    LimitsTrendPointBrowserWrapper.opener = this;
    this.pointSelectedCallback = pointSelectedCallback;
    this.attempt('show .. error showing PointBrowserDialog', () => this.setVisible(true));
  }

  hide(): void {
    this.pointSelectedCallback = null;
    this.attempt('hide .. error hiding PointBrowserDialog', () => this.setVisible(false));
  }

  dispose(): void {
    this.pointSelectedCallback = null;
    this.page?.detachEvent?.('onuserobjectnotify', this.onNotify);
  }

  /** The dialog stays open, so more may follow. */
  onPointSelected(event: NotifyEvent): void {
    if (LimitsTrendPointBrowserWrapper.opener !== this) return;
    const isTagName =
      event.getAttribute('OnUserObjectNotify_ID', CASE_SENSITIVE) === PointBrowserIdEnum.TagName;
    this.pointSelectedCallback?.(
      isTagName ? (event.getAttribute('OnUserObjectNotify_Param', CASE_SENSITIVE) as string) : null,
    );
  }

  private setVisible(visible: boolean): void {
    if (!this.pointBrowserDialog) throw new Error('There is no point browser');
    this.pointBrowserDialog.visible = visible;
  }

  private attempt(failure: string, action: () => void): void {
    try {
      action();
    } catch (error) {
      this.log.error`LimitsTrendPointBrowserWrapper::${failure}. Error: ${error}`;
    }
  }
}
