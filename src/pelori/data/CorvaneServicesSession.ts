import {
  endWith,
  filter,
  first,
  interval,
  ReplaySubject,
  switchMap,
  takeUntil,
  takeWhile,
  timeout,
} from 'rxjs';
import type { Notice } from '#pelori/notices/Notice.ts';
import {
  CookieAcceptanceNotification,
  DisconnectedNotification,
  FailedToConnectToServerNotification,
} from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { FetchUtils } from '#pelori/page/FetchUtils.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import type { CorvaneServicesEvent } from '#services/utils/CorvaneServicesEvent.ts';
import { EventMessage } from '#services/utils/EventMessage.ts';
import { CorvaneServicesRequirements, type ISessionInfo } from '#services/utils/IRegisterOptions.ts';
import type { Logger } from '#services/utils/LoggerUtils.ts';
import { CookieUtils } from './CookieUtils.ts';
import type { CorvaneServices } from './CorvaneServices.ts';
import { PageReload } from './PageReload.ts';
import { REQUEST_TIMEOUT } from './ServerDataProxy.ts';

interface SessionInfo extends ISessionInfo {
  /** The point that the user starts with. */
  defaultContext?: string | null;
}

/** What a library that needs no session gets. */
const NO_SESSION: SessionInfo = { dataSessionId: '', accessToken: '', idToken: '' };

const libraryLogger: Logger = {
  debug: (message) => PeloriFunctionalLogger.debug(message),
  info: (message) => PeloriFunctionalLogger.info(message),
  warn: (message) => PeloriFunctionalLogger.warn(message),
  error: (message) => PeloriFunctionalLogger.error(message),
  exception: (message, error) => PeloriFunctionalLogger.exception(error, message),
};

/** For how long a page waits for its first data before it gives way to a new one, in ms. */
const LONGEST_START = 60_000;
/** Between two refreshes of tokens that the server refuses again at once, in ms: doubled each time. */
const SHORTEST_REFRESH_PAUSE = 1000;
const LONGEST_REFRESH_PAUSE = 30_000;

/** Connects the services library under the user's login session, and tells the operator when that fails. */
export class CorvaneServicesSession {
  registerErrorNotification: Notice | null = null;
  cookieAcceptanceNotification: Notice | null = null;
  /** Emits once, also to whoever asks later: only a new page has a connection again. */
  readonly connectionLost = new ReplaySubject<void>(1);

  private isRefreshing = false;
  private refreshPause = 0;
  private lastRefresh = Number.NEGATIVE_INFINITY;

  constructor(private readonly services: CorvaneServices) {}

  /** A library that requires nothing is ready at once, so it must be registered before this returns. */
  async initialise(): Promise<void> {
    this.watchStart();
    try {
      const requirements = this.services.getRequirements?.() ?? [];
      let url = '';
      let sessionInfo: SessionInfo | null = NO_SESSION;
      for (const requirement of requirements) {
        if (requirement === CorvaneServicesRequirements.url) url = this._getConnectionUrl();
        if (requirement === CorvaneServicesRequirements.sessionInfo) {
          sessionInfo = await this._getSessionInfo();
        }
      }
      // Who knows the id can act as this page.
      const dataSessionId = sessionInfo?.dataSessionId ? '***' : '';
      log.info`CorvaneServicesProxy::initialise | Initialising CorvaneServices | requirements ${JSON.stringify(requirements)} | connectionUrl ${url} | dataSessionId ${dataSessionId}`;
      if (!sessionInfo) return;
      this._updateDefaultContext(sessionInfo.defaultContext);
      this.services.register(libraryLogger, { url, sessionInfo });
      this.services.events.subscribe((event) => this._onCorvaneServiceEvent(event));
      // The server answers while the notice is drawn.
      this._checkCookieAcceptance(sessionInfo.accessToken);
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'CorvaneServicesProxy::initialise');
      this.onRegisterError();
    }
  }

  /**
   * A server may accept the page's requests and leave them unanswered; a late answer still brings the display. It may
   * also go while the page is loading, and then nothing but a new page helps, once there is a session for it.
   */
  private watchStart(): void {
    const { services } = this;
    const isReady = ({ message }: CorvaneServicesEvent) => message === EventMessage.QV_EVENT_READY;
    const end = services.events.pipe(filter(isReady), endWith(null), first());
    end.pipe(timeout(REQUEST_TIMEOUT)).subscribe({ error: () => services.isReady || this.onRegisterError() });
    interval(LONGEST_START)
      .pipe(
        takeWhile(() => !services.isReady),
        switchMap(() => this._getSessionInfo(AbortSignal.timeout(REQUEST_TIMEOUT))),
        takeUntil(end),
      )
      .subscribe((sessionInfo) => sessionInfo && PageReload.request());
  }

  private _getConnectionUrl(): string {
    return EquipmentAppOptions.corvaneServicesUrl;
  }

  private async _getSessionInfo(signal?: AbortSignal): Promise<SessionInfo | null> {
    try {
      const { sessionInfoUrl } = EquipmentAppOptions;
      const sessionInfo = await FetchUtils.doFetch<SessionInfo | null>(sessionInfoUrl, signal);
      if (sessionInfo) return sessionInfo;
      throw new Error('There is no session');
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      log.error`CorvaneServicesProxy::_getSessionInfo | Unable to get session info ${reason}`;
      this.onRegisterError();
      return null;
    }
  }

  private _updateDefaultContext(defaultContext: string | null | undefined): void {
    if (defaultContext) EquipmentAppOptions.defaultContext = defaultContext;
  }

  /** Tells each user once that the page uses cookies; the acknowledgement is one itself. */
  private _checkCookieAcceptance(accessToken: string): void {
    const user = StrUtils.decodeJwt(accessToken)?.sub;
    if (!user) return;
    const cookie = `gdprc-${user}`;
    try {
      if (CookieUtils.getCookieValue(cookie) != null) return;
    } catch {
      // Nobody needs to accept cookies that a page in a sandbox can't have.
      return;
    }
    const notice = new CookieAcceptanceNotification(() => {
      CookieUtils.setCookieValue(cookie, true, Constants.COOKIE_ACCEPTANCE_AGE);
      bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, notice);
    });
    this.cookieAcceptanceNotification = notice;
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, notice);
  }

  private _onCorvaneServiceEvent({ message }: CorvaneServicesEvent): void {
    switch (message) {
      case EventMessage.QV_EVENT_READY:
        this.onReady();
        break;
      case EventMessage.QV_EVENT_ERROR_UNABLE_TO_REGISTER:
      case EventMessage.QV_EVENT_ERROR_CREATE_SESSION_TIMEOUT:
        this.onRegisterError();
        break;
      case EventMessage.QV_EVENT_ERROR_UNABLE_TO_AUTHENTICATE:
        this.onRegisterError();
        void this._refreshToken();
        break;
      case EventMessage.QV_EVENT_TOKEN_REFRESH_REQUIRED:
        void this._refreshToken();
        break;
      case EventMessage.QV_EVENT_DISCONNECTED:
        this.onDisconnected();
        break;
      case EventMessage.QV_EVENT_PAGE_REFRESH_REQUIRED:
        void PageReload.request();
    }
  }

  private async _refreshToken(): Promise<void> {
    if (this.isRefreshing) return;
    this.isRefreshing = true;
    await this.pauseRefresh();
    log.info`CorvaneServicesProxy::_refreshToken | Requesting sessionInfo and updating user`;
    const sessionInfo = await this._getSessionInfo(AbortSignal.timeout(REQUEST_TIMEOUT));
    this.lastRefresh = performance.now();
    this.isRefreshing = false;
    if (!sessionInfo) {
      // The server asks but once for tokens that are due, and a moment's failure must not let them expire.
      void this._refreshToken();
      return;
    }
    // A page that is ready hears of it no second time, so the notice of an earlier failure goes here.
    if (this.services.isReady) this.onReady();
    this._updateDefaultContext(sessionInfo.defaultContext);
    this.services.updateUser?.(sessionInfo.accessToken, sessionInfo.idToken);
  }

  /** Tokens that lasted are replaced at once. */
  private async pauseRefresh(): Promise<void> {
    const pause = this.lastRefresh + this.refreshPause - performance.now();
    this.refreshPause =
      pause > 0 ? Math.min(2 * this.refreshPause, LONGEST_REFRESH_PAUSE) : SHORTEST_REFRESH_PAUSE;
    if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
  }

  private onRegisterError(): void {
    this.registerErrorNotification = new FailedToConnectToServerNotification();
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, this.registerErrorNotification);
  }

  private onDisconnected(): void {
    this.connectionLost.next();
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, new DisconnectedNotification(this.services.lastHeardTime));
  }

  private onReady(): void {
    if (this.registerErrorNotification) {
      bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, this.registerErrorNotification);
    }
    this.registerErrorNotification = null;
  }
}
