import { type DragPhase, trackDrag } from '#core/utils/trackDrag.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { type LegendPosition, TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { WorkspaceViewModel } from '#trend/viewmodels/WorkspaceViewModel.ts';

const { bottom, left } = TrendConstants.LegendPosition;

/** In pixels. */
const KEY_STEP = 16;

/**
 * Lays out the inside of a limits trend: the chart, the toolbar above it and, beside or below both, the legend, whose share
 * the operator sets with the bar between them. The style sheet places the panes by where the legend is docked.
 */
export class LimitsTrendWorkspaceViewModel extends WorkspaceViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
  /** The legend is built in it before it is docked. */
  readonly legendDiv = document.createElement('div');
  readonly topToolsBarDiv = document.createElement('div');
  private readonly workspace = document.createElement('div');
  private readonly legendPane = createPane('legendPane');
  private readonly legendBar = createPane('legendBar');
  private legendPosition: LegendPosition | null = null;
  /** In pixels, along which the legend's share is measured; 0 until there has been room. */
  private extent = 0;
  /** In pixels. The style sheet keeps the legend legible, and room for the chart, so the pane may have another size. */
  private wantedSize = 0;
  private isStoringSize = false;
  private readonly workspaceResizes = new ResizeObserver(() => this.onResize());
  private readonly log = trendLog(this._logger);

  constructor(
    dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {
    super(dataModel);
  }

  override initialize(hostElement: HTMLElement): void {
    const toolsPane = createPane('alwaysVisiblePane toolsBarPane toolsBarPane-top', this.topToolsBarDiv);
    const chartPane = createPane('alwaysVisiblePane chartPane');
    this.topToolsBarDiv.className = 'topToolsBarContainer';
    this.legendPane.append(this.legendDiv);
    this.workspace.className = 'workspace';
    this.workspace.append(this.legendPane, this.legendBar, toolsPane, chartPane);
    hostElement.append(this.workspace);
    this.initializeLegendBar();

    const { limitsLegend, limitsTrendTrendLayout: layout } = this._dataModel;
    const showTools = () => {
      toolsPane.style.height = `${layout.topToolBarHeight}px`;
    };
    showTools();
    this.followPosition();
    layout.addSignalListener('topToolBarHeight', showTools);
    // The legend is built before it is docked, and learns its place before its columns are chosen.
    limitsLegend.addSignalListener('position', () => this.followPosition(), null, 2);
    limitsLegend.addSignalListener(['visible', 'minimized', 'widthPerc', 'heightPerc'], () => {
      if (!this.isStoringSize) this.dockLegend();
    });
    this.workspaceResizes.observe(this.workspace);
    super.initialize(chartPane);
    this._hostElement = hostElement;
  }

  override dispose(): void {
    this.workspaceResizes.disconnect();
    super.dispose();
  }

  /** Sent to a place that a trend doesn't have, the legend stays where it is. */
  private followPosition(): void {
    const { limitsLegend } = this._dataModel;
    // A display's script may also leave it undefined.
    const dockPosition = limitsLegend.dockPosition ?? null;
    if (dockPosition === null || dockPosition === left || dockPosition === bottom) {
      this.legendPosition = dockPosition;
    } else {
      const name = dockPosition.charAt(0).toUpperCase() + dockPosition.slice(1);
      this.log.error`${name} position is not supported in LimitsTrendWorkspace`;
      limitsLegend.dockPosition = this.legendPosition;
    }
    this.dockLegend();
  }

  private dockLegend(): void {
    const { legendPosition } = this;
    const { heightPerc, minimized, visible, widthPerc } = this._dataModel.limitsLegend;
    const isShown = visible && !minimized && legendPosition !== null;
    this.workspace.dataset.legend = isShown ? legendPosition : 'none';
    const place = legendPosition ?? 'none';
    this.legendPane.className = `legendPane legendPane-${place}`;
    this.legendDiv.className = `legendContainer legendContainer-${place}`;
    this.legendBar.ariaOrientation = this.isAtSide ? 'vertical' : 'horizontal';
    this.extent = this.measureExtent();
    const share = this.isAtSide ? widthPerc : heightPerc;
    this.showLegendSize((this.extent * share) / 100);
    this.legendBar.ariaValueNow = String(share);
  }

  /** The legend keeps its pixels, and so gets another share; while it can't have the wanted size, the share stays. */
  private onResize(): void {
    const previous = this.extent;
    this.extent = this.measureExtent();
    // The share in whole pixels may be another one, which is no change.
    if (this.extent === previous) return;
    if (previous === 0 || this.legendSize > this.wantedSize) this.dockLegend();
    else if (this.legendSize === this.wantedSize) this.storeLegendSize();
  }

  private measureExtent(): number {
    return this.isAtSide ? this.workspace.offsetWidth : this.workspace.offsetHeight;
  }

  private get isAtSide(): boolean {
    return this.workspace.dataset.legend === left;
  }

  private initializeLegendBar(): void {
    const { legendBar } = this;
    legendBar.role = 'separator';
    legendBar.tabIndex = 0;
    legendBar.ariaLabel = 'Size of the legend';
    let size = 0;
    const resize = (left: number, top: number) => this.showLegendSize(size + (this.isAtSide ? left : -top));
    const measure = () => {
      size = this.legendSize;
    };
    // The pane may have got another size than the operator tried to give it.
    const finish = () => {
      this.showLegendSize(this.legendSize);
      this.storeLegendSize();
    };
    const anywhere = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };
    trackDrag(legendBar, {
      bounds: () => anywhere,
      onDrag: (phase: DragPhase, { left, top }) => {
        if (phase === 'start') measure();
        else if (phase === 'move') resize(left, top);
        else finish();
      },
    });
    legendBar.addEventListener('keydown', (event) => {
      const [left, top] =
        {
          ArrowLeft: [-KEY_STEP, 0],
          ArrowRight: [KEY_STEP, 0],
          ArrowUp: [0, -KEY_STEP],
          ArrowDown: [0, KEY_STEP],
        }[event.key] ?? [];
      if (left === undefined || top === undefined) return;
      event.preventDefault();
      measure();
      resize(left, top);
      finish();
    });
  }

  private get legendSize(): number {
    return this.isAtSide ? this.legendPane.offsetWidth : this.legendPane.offsetHeight;
  }

  private showLegendSize(pixels: number): void {
    this.wantedSize = Math.round(pixels);
    this.workspace.style.setProperty('--legend-size', `${this.wantedSize}px`);
  }

  private storeLegendSize(): void {
    const { limitsLegend } = this._dataModel;
    // A legend that is closed, or in a display that is, keeps its share.
    if (this.legendSize === 0) return;
    const share = toPercentage(this.legendSize, this.measureExtent());
    this.isStoringSize = true;
    limitsLegend[this.isAtSide ? 'widthPerc' : 'heightPerc'] = share;
    this.isStoringSize = false;
    this.legendBar.ariaValueNow = String(share);
  }
}

function createPane(className: string, ...content: HTMLElement[]): HTMLElement {
  const pane = document.createElement('div');
  pane.className = className;
  pane.append(...content);
  return pane;
}

/** With two decimals. */
function toPercentage(size: number, extent: number): number {
  return Math.round((10_000 * size) / extent) / 100;
}
