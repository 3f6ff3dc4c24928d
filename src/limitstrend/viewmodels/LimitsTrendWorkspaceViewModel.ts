import { type DragPhase, trackDrag } from '#core/utils/trackDrag.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { WorkspaceViewModel } from '#trend/viewmodels/WorkspaceViewModel.ts';

const { LegendPosition } = TrendConstants;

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
  private readonly log = trendLog(this._logger);

  constructor(
    dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {
    super(dataModel);
  }

  override initialize(hostElement: HTMLElement): void {
    const toolsPane = createPane('toolsBarPane', this.topToolsBarDiv);
    const chartPane = createPane('chartPane');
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
    this.dockLegend();
    layout.addSignalListener('topToolBarHeight', showTools);
    // The legend is built before it is docked, and learns its place before its columns are chosen.
    limitsLegend.addSignalListener('position', () => this.dockLegend(), null, 2);
    limitsLegend.addSignalListener(['visible', 'minimized', 'widthPerc', 'heightPerc'], () =>
      this.dockLegend(),
    );
    super.initialize(chartPane);
    this._hostElement = hostElement;
  }

  /** Puts the legend where the model has it. */
  private dockLegend(): void {
    const { dockPosition, heightPerc, minimized, visible, widthPerc } = this._dataModel.limitsLegend;
    const isShown = visible && !minimized && dockPosition !== null;
    if (isShown && dockPosition !== LegendPosition.left && dockPosition !== LegendPosition.bottom) {
      const name = dockPosition.charAt(0).toUpperCase() + dockPosition.slice(1);
      this.log.error`${name} position is not supported in LimitsTrendWorkspace`;
      return;
    }
    this.workspace.dataset.legend = isShown ? dockPosition : 'none';
    this.legendDiv.className = `legendContainer legendContainer-${dockPosition}`;
    this.legendBar.ariaOrientation = this.isAtSide ? 'vertical' : 'horizontal';
    this.showLegendSize(`${this.isAtSide ? widthPerc : heightPerc}%`);
  }

  private get isAtSide(): boolean {
    return this.workspace.dataset.legend === LegendPosition.left;
  }

  private initializeLegendBar(): void {
    const { legendBar, legendPane } = this;
    legendBar.role = 'separator';
    legendBar.tabIndex = 0;
    legendBar.ariaLabel = 'Size of the legend';
    let size = 0;
    const resize = (left: number, top: number) =>
      this.showLegendSize(`${size + (this.isAtSide ? left : -top)}px`);
    const measure = () => {
      size = this.isAtSide ? legendPane.offsetWidth : legendPane.offsetHeight;
    };
    const anywhere = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };
    trackDrag(legendBar, {
      bounds: () => anywhere,
      onDrag: (phase: DragPhase, { left, top }) => {
        if (phase === 'start') measure();
        else if (phase === 'move') resize(left, top);
        else this.setLegendSize();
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
      this.setLegendSize();
    });
  }

  private showLegendSize(size: string): void {
    this.workspace.style.setProperty('--legend-size', size);
  }

  /** Keeps the share that the pane has got, which may be another than the operator tried to give it. */
  private setLegendSize(): void {
    const { limitsLegend } = this._dataModel;
    const { legendPane, workspace } = this;
    if (this.isAtSide) limitsLegend.widthPerc = toPercentage(legendPane.offsetWidth, workspace.offsetWidth);
    else limitsLegend.heightPerc = toPercentage(legendPane.offsetHeight, workspace.offsetHeight);
    this.dockLegend();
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
