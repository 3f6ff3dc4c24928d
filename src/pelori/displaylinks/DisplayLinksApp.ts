import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { AppBase, type RootViewModel } from '#pelori/app/AppBase.ts';
import { registerPrimitives } from '#pelori/app/registerPrimitives.ts';
import { GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { PageUrl } from '#pelori/page/PageUrl.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import alarmicon from '#pelori/shapes/alarmicon/main.ts';
import displaygrouplink from '#pelori/shapes/displaygrouplink/main.ts';
import displaylink from '#pelori/shapes/displaylink/main.ts';
import { DisplayLinksLayoutManager } from './DisplayLinksLayoutManager.ts';
import { DisplayLinksViewModel } from './DisplayLinksViewModel.ts';

/** What the page can't do without. The station may have shapes of its own in their place. */
const SHAPES = { displaygrouplink, displaylink, alarmicon };
const MAX_SHAPES_WAIT_MS = 5000;
const POLL_INTERVAL_MS = 100;
const MAX_EMPTY_POLLS = 100;

/** What the application needs of the view that it serves. */
export interface DisplayLinksView extends RootViewModel {
  initialise(): void;
  loadFavourites(): void;
  /** Replaces what is shown; the text is the station's. */
  setDisplayLinks(displayLinksJson: string): void;
  setDefaultPlantTitle(): void;
  /** Leaves the favourites. */
  clearView(): void;
  switchAsset(asset: string): void;
  operatorChanged(operatorId: string): void;
  transitionComplete(destUrl: string, destIsTouchPanel: boolean, transitionDissallowed: boolean): void;
  switchView?(view: string): void;
  setUnit?(unit: unknown): void;
}

/** The page of display links on the station's touch panel. It follows the displays in the station's main window. */
export class DisplayLinksApp extends AppBase<DisplayLinksView> {
  /** Polls that found no links. */
  timeOutCount = 0;
  timer: ReturnType<typeof setInterval> | undefined;
  /** The station's events that came before the view could take them; null once it can. */
  private waiting: (() => void)[] | null = [];

  constructor(rootViewModel: DisplayLinksView = new DisplayLinksViewModel()) {
    super(rootViewModel);
    this._isServerDataProviderReady = true;
  }

  /** The station calls it. */
  setUnit(unit: unknown): void {
    this.rootViewModel.setUnit?.(unit);
  }

  protected override afterDomReady(): void {
    registerPrimitives();
  }

  protected override startup(): void {
    log.info`DisplayLinksApp startup`;
    DisplayLinksLayoutManager.initialise();
    askStation('Register', () => GenericDataProvider.initialise());
    this.listenToStation();
    ShapeRegistry.loadShapes(Object.keys(SHAPES), () => this.showLinks());
    // The station may have shapes of its own that lie where nothing answers.
    setTimeout(() => this.showLinks(), MAX_SHAPES_WAIT_MS);
  }

  private showLinks(): void {
    const { waiting } = this;
    if (!waiting) return;
    this.waiting = null;
    for (const [name, shape] of Object.entries(SHAPES)) ShapeRegistry.addShape(name, shape);
    this.rootViewModel.initialise();
    ko.applyBindings(this.rootViewModel);
    this.rootViewModel.loadFavourites();
    this.startPolling();
    for (const handle of waiting) handle();
  }

  protected override shutdown(): void {
    clearInterval(this.timer);
    this.rootViewModel.clearView();
    GenericDataProvider.uninitialise();
  }

  private _onStationBeforeNavigate(event: CustomEvent<string | null>): void {
    const url = event.detail;
    if (!url) return;
    // Tells the station that the page navigates by itself.
    event.preventDefault();
    log.info`App::_onStationBeforeNavigate | URL: ${url}`;
    const view = queryOf(url).get(Constants.URL_PARAM_VIEW);
    if (view != null) this.rootViewModel.switchView?.(view);
  }

  private _onStationTransitionComplete({ detail: url }: CustomEvent<string | null>): void {
    if (!url) return;
    const query = queryOf(url);
    if (query.has(Constants.URL_PARAM_DEST)) {
      this.rootViewModel.transitionComplete(
        url,
        query.get(Constants.URL_PARAM_DEST) === Constants.DEST_TOUCHPANEL,
        query.get(Constants.URL_PARAM_TRANISTIONDISSALLOWED) === '1',
      );
    }
    log.info`App::_onStationTransitionComplete | URL: ${url}`;
  }

  private _onSwitchAsset({ detail: asset }: CustomEvent<string | null>): void {
    if (!asset) return;
    this.rootViewModel.switchAsset(asset);
    log.info`App::_onSwitchAsset | Asset: ${asset}`;
  }

  private _onOperatorChanged({ detail: operatorId }: CustomEvent<string | null>): void {
    if (!operatorId) return;
    this.rootViewModel.operatorChanged(operatorId);
    log.info`App::_onOperatorChanged | Operator: ${operatorId}`;
  }

  private _onDisplayLinksLoaded(): void {
    log.info`App::_onDisplayLinksLoaded | Reloading links...`;
    this.rootViewModel.clearView();
    const displayLinks = readDisplayLinks();
    if (displayLinks) {
      PeloriFunctionalLogger.info(displayLinks);
      this.rootViewModel.setDisplayLinks(displayLinks);
    } else {
      log.error`App::_onDisplayLinksLoaded | No display links found`;
      if (displayLinks === null) this.startPolling();
    }
  }

  private listenToStation(): void {
    // The station waits for this handler's answer, so the event can't wait for the links like the others.
    document.addEventListener(Constants.EVENT_NVQ_BEFORE_NAVIGATE, (event) =>
      this._onStationBeforeNavigate(event as CustomEvent),
    );
    const handlers: Record<string, (event: CustomEvent<string | null>) => void> = {
      [Constants.EVENT_NVQ_TRANSITION_COMPLETE]: (event) => this._onStationTransitionComplete(event),
      [Constants.EVENT_NVQ_SWITCH_ASSET]: (event) => this._onSwitchAsset(event),
      [Constants.EVENT_NVQ_DISPLAY_LINKS_LOADED]: () => this._onDisplayLinksLoaded(),
      [Constants.EVENT_NVQ_OPERATOR_CHANGED]: (event) => this._onOperatorChanged(event),
    };
    for (const [name, handler] of Object.entries(handlers)) {
      document.addEventListener(name, (event) => {
        const handle = () => handler(event as CustomEvent);
        if (this.waiting) this.waiting.push(handle);
        else handle();
      });
    }
  }

  private startPolling(): void {
    clearInterval(this.timer);
    this.timeOutCount = 0;
    this.timer = setInterval(() => this.pollDisplayLinks(), POLL_INTERVAL_MS);
  }

  /** The station may take a while to read the definition of the links. */
  private pollDisplayLinks(): void {
    const displayLinks = readDisplayLinks();
    if (displayLinks) {
      clearInterval(this.timer);
      PeloriFunctionalLogger.info(displayLinks);
      this.rootViewModel.setDisplayLinks(displayLinks);
      return;
    }
    log.info`No display links found`;
    this.timeOutCount++;
    if (this.timeOutCount <= MAX_EMPTY_POLLS) return;
    // A station that refuses to tell may still have some.
    if (displayLinks !== null) clearInterval(this.timer);
    if (this.timeOutCount > MAX_EMPTY_POLLS + 1) return;
    log.error`No display links found within allowed time period`;
    this.rootViewModel.setDefaultPlantTitle();
  }
}

/** JSON text; empty when the station has none, null when it refuses to tell. */
function readDisplayLinks(): string | null {
  return askStation('DisplayLinkGroups', (station) => station.getDisplayLinkGroups() ?? '', null);
}

/** The station writes some addresses with backslashes. */
function queryOf(url: string): PageUrl['query'] {
  return new PageUrl(url.replaceAll('\\', '/')).query;
}
