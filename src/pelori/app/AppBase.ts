import type { Observable } from 'knockout';
import { DomUtils } from '#core/utils/DomUtils.ts';
import { PressGuard } from '#core/utils/PressGuard.ts';
import { CommandSinks } from '#pelori/commands/CommandSinks.ts';
import { PageReload } from '#pelori/data/PageReload.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { log } from '#pelori/page/log.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { PageUrl, parseQuery, type QueryValues } from '#pelori/page/PageUrl.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { EventMessage } from '#services/utils/EventMessage.ts';
import { BindingsRegistry } from './BindingsRegistry.ts';
import { installOvelkoExtensions } from './ovelkoExtensions.ts';

export interface RootViewModel {
  isInDegradedMode: Observable<boolean>;
}

/**
 * A page's application. It starts once the server's data and the document are ready, in whichever order that happens,
 * and shuts down with the page.
 */
export class AppBase<Root extends RootViewModel = RootViewModel> {
  protected _isServerDataProviderReady = false;
  protected _isDomReady = false;
  protected _isInitialised = false;
  protected _detectConsoleDegraded = false;
  private isUnloaded = false;

  constructor(readonly rootViewModel: Root) {
    installOvelkoExtensions();
  }

  /** Without `sinkEvents` the page reads its address and initialises, but never starts. */
  run(sinkEvents = true): void {
    this.step('run', () => {
      this.readUrl();
      this.initialise();
      if (!sinkEvents) return;
      PageReload.watchEntries();
      this.awaitServerData();
      if (document.readyState === 'loading') {
        document.addEventListener('DOMContentLoaded', () => this._domReady());
      } else {
        this._domReady();
      }
      // A browser may leave "unload" out, and may bring a page back that has given up its connection.
      for (const event of ['pagehide', 'unload']) window.addEventListener(event, () => this._onunload());
      window.addEventListener('pageshow', ({ persisted }) => {
        if (persisted) PageAddress.reload();
      });
    });
  }

  /**
   * @param _uri the page's address
   * @param _query its parameters; names and values are in lower case
   */
  protected processUrlParameters(_uri: PageUrl, _query: QueryValues): void {}

  protected initialise(): void {}

  /** The binding handlers are registered, nothing is bound yet. */
  protected afterDomReady(): void {}

  protected startup(): void {}

  protected shutdown(): void {}

  protected degradedModeChanged(isInDegradedMode: boolean): void {
    this.rootViewModel.isInDegradedMode(isInDegradedMode);
  }

  /** Has the page follow its connection. Without effect once the server's data are ready. */
  protected enableDetectConsoleDegraded(): void {
    this._detectConsoleDegraded = true;
  }

  protected _serverDataProviderReady(): void {
    if (this._isServerDataProviderReady) return;
    this.step('_serverDataProviderReady', () => {
      if (this._detectConsoleDegraded) {
        const proxy = ServerDataProvider.proxy();
        bus.subscribe(ServerDataProvider.EVENT_CONNECTIONCHANGED, ({ connected, caller }) => {
          if (caller === proxy) this.degradedModeChanged(!connected);
        });
      }
      this._isServerDataProviderReady = true;
    });
    this._start();
  }

  protected _domReady(): void {
    if (this._isDomReady) return;
    this.step('_domReady', () => {
      BindingsRegistry.register();
      CommandSinks.initialise();
      PressGuard.start();
      this.afterDomReady();
      this._isDomReady = true;
    });
    this._start();
  }

  protected _start(): void {
    if (this._isInitialised || !this._isServerDataProviderReady || !this._isDomReady) return;
    this.step('_start', () => {
      this.startup();
      this._isInitialised = true;
    });
  }

  protected _onunload(): void {
    if (this.isUnloaded) return;
    this.isUnloaded = true;
    this.step('_onunload', () => this.shutdown(), ' | Shutdown page');
  }

  private readUrl(): void {
    const url = DomUtils.getUrl();
    if (!url) return;
    const uri = new PageUrl(url);
    const query = parseQuery(uri.queryText.toLowerCase());
    PeloriFunctionalLogger.initialise(
      Number.parseInt(query.get('debuglevel') ?? '', 10),
      query.get('logconsole') != null,
      query.get('logtoplugin') != null,
    );
    this.processUrlParameters(uri, query);
  }

  private awaitServerData(): void {
    // The first look at the proxy connects the page.
    if (this._isServerDataProviderReady) return;
    const proxy = ServerDataProvider.proxy();
    proxy.events?.subscribe((event) => {
      log.info`AppBase | Received CorvaneServices event ${event}`;
      if (event.message === EventMessage.QV_EVENT_READY) this._serverDataProviderReady();
      // Until the page is loaded anew, the style sheets show all its data as old.
      if (event.message === EventMessage.QV_EVENT_DISCONNECTED) document.body.classList.add('disconnected');
    });
    if (proxy.isLoaded()) this._serverDataProviderReady();
  }

  /** One failed step must not take the page's other steps with it. */
  private step(name: string, action: () => void, detail = ''): void {
    try {
      log.debug`AppBase::${name} | ====START====${detail}`;
      action();
      log.debug`AppBase::${name} | ====END====`;
    } catch (error) {
      PeloriFunctionalLogger.exception(error, `AppBase::${name}`);
    }
  }
}
