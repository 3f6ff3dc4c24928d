import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { NavigateToLogoutUrlCommand } from '#pelori/commands/navigationCommands.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { REQUEST_TIMEOUT } from '#pelori/data/ServerDataProxy.ts';
import { SessionTimeoutNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { FetchUtils, UnreachableError } from '#pelori/page/FetchUtils.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { PageChannel } from './PageChannel.ts';

/** The browser's timers take 32 bits; a longer delay would end at once. */
const MAX_TIMER_DELAY = 2 ** 31 - 1;
/** Until the next look at the session while the server can't be reached. */
const UNREACHABLE_CHECK_DELAY = 10_000;

/**
 * Keeps the operator's login session alive while he works, warns him before it expires, and leaves the page when it
 * has ended. All pages of the origin share the session and act together.
 */
export class SessionSupervision {
  private _sessionIdleTimeout: ReturnType<typeof setTimeout> | undefined;
  private _sessionIdleWarningTimeout: ReturnType<typeof setTimeout> | undefined;
  private _sessionIdleNotification: SessionTimeoutNotification | null = null;
  /**
   * An ended session can be followed by another one, since the page has stayed: the station shows the logout page beside
   * its displays.
   */
  private state: 'open' | 'ended' | 'disposed' = 'open';
  private refreshing: Promise<void> | undefined;
  private latestCheck = 0;
  private readonly pages = PageChannel.getInstance();

  attach(): void {
    bus.subscribe(Constants.TOPIC_COMMAND_LOGOUT, () => {
      this.pages.publish(Constants.BROWSER_TOPIC_LOGOUT);
      this.logout();
    });
    // Another page has logged out. In the station it has opened the logout page beside all displays: one is enough.
    const follow = () => (sorvikEnvironmentExists() ? this.end() : this.logout());
    this.pages.subscribe(Constants.BROWSER_TOPIC_LOGOUT, follow);
    bus.subscribe(Constants.TOPIC_COMMAND_SESSION_EXPIRED, () => {
      this.pages.publish(Constants.BROWSER_TOPIC_SESSION_EXPIRED);
      this.logout();
    });
    // Telling the others again would keep all pages checking for ever.
    this.pages.subscribe(Constants.BROWSER_TOPIC_SESSION_CHANGED, () => this.check());
    this.pages.subscribe(Constants.BROWSER_TOPIC_SESSION_EXPIRED, follow);
  }

  /** However often the operator clicks, one request is open: a browser has few connections, and writes need them. */
  refresh(): Promise<void> {
    this.refreshing ??= this.extend().finally(() => {
      this.refreshing = undefined;
    });
    return this.refreshing;
  }

  async check(): Promise<void> {
    if (!EquipmentAppOptions.manageSession) return;
    const check = ++this.latestCheck;
    try {
      const status = await ask<{ timeToExpiration?: unknown } | null>(EquipmentAppOptions.sessionStatusUrl);
      if (typeof status?.timeToExpiration !== 'number') throw new Error('Unexpected response');
      // The session may have been extended since an earlier question.
      if (check === this.latestCheck) {
        this.schedule(Math.max(status.timeToExpiration * Constants.MILLSEC_IN_SEC, 0));
      }
    } catch (error) {
      if (check === this.latestCheck) this.expire('check', error);
    }
  }

  logout(): void {
    publishCommand({ command: new NavigateToLogoutUrlCommand() });
    if (sorvikEnvironmentExists()) this.end();
  }

  /** A closing page breaks its requests off, which must not end the session of the others. */
  dispose(): void {
    this.end();
    this.state = 'disposed';
  }

  /** Stops the warning and the checks until there is a session again. */
  private end(): void {
    this.state = 'ended';
    // What was asked before says nothing about a new session.
    this.latestCheck++;
    this.hideWarning();
    clearTimeout(this._sessionIdleTimeout);
    clearTimeout(this._sessionIdleWarningTimeout);
  }

  private async extend(): Promise<void> {
    const { manageSession, sessionRefreshUrl } = EquipmentAppOptions;
    if (!manageSession || sessionRefreshUrl == null) return;
    const { state } = this;
    try {
      await ask(sessionRefreshUrl);
    } catch (error) {
      this.expire('refresh', error);
      return;
    }
    // The click that logs out asks for an extension first.
    if (state !== this.state) return;
    const checked = this.check();
    this.pages.publish(Constants.BROWSER_TOPIC_SESSION_CHANGED);
    await checked;
  }

  /** @param timeLeft milliseconds until the session expires */
  private schedule(timeLeft: number): void {
    if (this.state === 'disposed') return;
    this.state = 'open';
    const expiryTime = Date.now() + timeLeft;
    this.hideWarning();
    clearTimeout(this._sessionIdleTimeout);
    this._sessionIdleTimeout = setTimeout(
      () => this.check(),
      Math.min(timeLeft + Constants.SESSION_TIMEOUT_CHECK_DELAY, MAX_TIMER_DELAY),
    );
    clearTimeout(this._sessionIdleWarningTimeout);
    const warningDelay = Math.max(timeLeft - Constants.SESSION_TIMEOUT_WARNING, 0);
    // Further away than a timer reaches, the next check comes first.
    if (warningDelay > MAX_TIMER_DELAY) return;
    this._sessionIdleWarningTimeout = setTimeout(() => this.warn(expiryTime), warningDelay);
  }

  private warn(expiryTime: number): void {
    this._sessionIdleNotification = new SessionTimeoutNotification(
      expiryTime,
      () => this.refresh(),
      () => bus.publish(Constants.TOPIC_COMMAND_LOGOUT),
    );
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, this._sessionIdleNotification);
  }

  private hideWarning(): void {
    if (this._sessionIdleNotification) {
      bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, this._sessionIdleNotification);
    }
    this._sessionIdleNotification = null;
  }

  private expire(operation: string, error: unknown): void {
    if (this.state !== 'open') return;
    PeloriFunctionalLogger.exception(error, `SessionSupervision::${operation}`);
    if (error instanceof UnreachableError) {
      // The server may come back: to leave now would lose the last values.
      clearTimeout(this._sessionIdleTimeout);
      this._sessionIdleTimeout = setTimeout(() => this.check(), UNREACHABLE_CHECK_DELAY);
      return;
    }
    bus.publish(Constants.TOPIC_COMMAND_SESSION_EXPIRED);
  }
}

function ask<Reply>(url: string): Promise<Reply> {
  return FetchUtils.doFetch(url, AbortSignal.timeout(REQUEST_TIMEOUT));
}
