import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsCanvasFloatingToolbarPlugin } from '#trend/plugins/TrazelsCanvasFloatingToolbarPlugin.ts';
import { isTranslated } from './isTranslated.ts';

/** The toolbar that floats over the plot. */
export class CanvasFloatingToolbarViewModel {
  readonly resetZoomVisible = ko.observable(false);
  readonly resetZoomText = ko.observable('');
  /** A derived trend's template asks for these; all trends on a page share one template. */
  readonly exitDetailViewVisible = ko.observable(false);
  readonly inTouchPanel = ko.observable(false);
  protected _plugin: TrazelsCanvasFloatingToolbarPlugin | null = null;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {
    void _localisation.getLocalisedStrings().then((strings) => {
      const text = strings.getStringOrError('resetZoom');
      this.resetZoomText(isTranslated(text) ? text : 'Reset zoom');
    });
  }

  initialize(plugin: TrazelsCanvasFloatingToolbarPlugin): void {
    this._plugin = plugin;
    this.setResetZoomVisible();
    this._dataModel.traceCanvas.addSignalListener(['zoomed', 'panned'], () => this.setResetZoomVisible());
  }

  setResetZoomVisible(): void {
    this.resetZoomVisible(this._dataModel.traceCanvas.isZoomed());
  }

  exitDetailView(): void {}

  resetZoom(): void {
    this._dataModel.trazel?.resetZoom();
  }
}
