import { Subject, Subscription } from 'rxjs';
import { LumeoService } from '#services/services/LumeoService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { UserService, type UserStatusSummary } from '#services/services/UserService.ts';
import type { CorvaneServicesEvent } from '#services/utils/CorvaneServicesEvent.ts';
import { EventMessage } from '#services/utils/EventMessage.ts';
import { CorvaneServicesRequirements, type IRegisterOptions } from '#services/utils/IRegisterOptions.ts';
import { type Logger, LoggerProvider, SimpleConsoleLogger } from '#services/utils/LoggerUtils.ts';
import { log } from '#services/utils/log.ts';
import { SessionStatus, TokenStatus } from '#services/wire/generated/Lumeo.js';
import { ConnectionStatus } from './ConnectionStatus.ts';
import { GRPCWebLumeoProxy } from './GRPCWebLumeoProxy.ts';

const CREATE_SESSION_TIMEOUT_MS = 10000;

/**
 * The page's way to its server over gRPC-web: registers the page, advises the user's tokens and tells by its events
 * when data can be asked for. A variant adds its services in `createServices` and `disposeServices`.
 */
export class GRPCWebCorvaneServicesBase {
  readonly eventMessages = EventMessage;
  readonly events = new Subject<CorvaneServicesEvent>();
  isReady = false;

  private readonly subscriptions = new Subscription();
  private proxy: GRPCWebLumeoProxy | undefined;
  private lumeoService: LumeoService | undefined;
  private userService: UserService | undefined;
  /**
   * The answers to the tokens advised last, and to those before until the new ones are accepted: an answer that is still to
   * come must not keep the page from hearing that the server needs others.
   */
  private readonly advices = new Set<Subscription>();
  private cannotCreateSessionTimer: ReturnType<typeof setTimeout> | undefined;

  /** ms since 1970. A computer that has slept for hours learns only when it wakes that its connection is lost. */
  get lastHeardTime(): number | undefined {
    return this.lumeoService?.lastHeardTime;
  }

  getRequirements(): CorvaneServicesRequirements[] {
    return [CorvaneServicesRequirements.url, CorvaneServicesRequirements.sessionInfo];
  }

  register(logger: Logger | null, { url, sessionInfo }: IRegisterOptions): void {
    LoggerProvider.register(logger ?? new SimpleConsoleLogger());
    const proxy = new GRPCWebLumeoProxy(url);
    this.proxy = proxy;
    this.lumeoService = new LumeoService(proxy);
    this.userService = new UserService(this.lumeoService);

    const registration = proxy.register(sessionInfo.dataSessionId).subscribe({
      next: () => {
        this.publishEvent(EventMessage.QV_EVENT_REGISTERED);
        this.updateUser(sessionInfo.accessToken, sessionInfo.idToken);
        this.cannotCreateSessionTimer = setTimeout(() => {
          if (!this.isReady) this.publishEvent(EventMessage.QV_EVENT_ERROR_CREATE_SESSION_TIMEOUT);
        }, CREATE_SESSION_TIMEOUT_MS);
      },
      error: (error) => {
        log.error`GRPCWebCorvaneServicesBase::constructor | Failed to complete register`;
        this.isReady = false;
        this.publishEvent(EventMessage.QV_EVENT_ERROR_UNABLE_TO_REGISTER, error);
      },
    });
    const connection = proxy.connectionStatus.subscribe((status) => {
      if (status === ConnectionStatus.disconnected) this.publishEvent(EventMessage.QV_EVENT_DISCONNECTED);
      if (status === ConnectionStatus.restartRequired) {
        this.publishEvent(EventMessage.QV_EVENT_PAGE_REFRESH_REQUIRED);
      }
    });
    this.subscriptions.add(registration);
    this.subscriptions.add(connection);
    this.createServices(this.lumeoService);
  }

  updateUser(accessToken: string, idToken: string): void {
    const earlier = [...this.advices];
    const advice = new Subscription();
    this.advices.add(advice);
    const answers = this.userService?.adviseUser({ accessToken, idToken }).subscribe({
      next: (status) => {
        if (isValid(status)) for (const replaced of earlier) this.advices.delete(replaced);
        if (this.advices.has(advice)) this.onUserStatusUpdate(status);
        // The server goes on telling of replaced tokens until they expire.
        else if (status.tokenStatus === TokenStatus.TOKEN_EXPIRED) advice.unsubscribe();
      },
      error: (error) => {
        if (this.advices.delete(advice)) this.onUserStatusError(error);
      },
    });
    advice.add(answers);
  }

  dispose(): void {
    this.proxy?.keepRequestsAlive();
    this.disposeServices();
    this.lumeoService?.disconnect();
    this.subscriptions.unsubscribe();
    this.proxy?.dispose();
    this.lumeoService?.dispose();
    this.userService?.dispose();
    this.proxy = this.lumeoService = this.userService = undefined;
    this.events.complete();
    clearTimeout(this.cannotCreateSessionTimer);
  }

  publishEvent(message: EventMessage, data: unknown = null): void {
    this.events.next({ message, data });
  }

  /** Called once by `register`. */
  protected createServices(_bus: MessageBus): void {}

  /** Called first by `dispose`, while requests still reach the server. */
  protected disposeServices(): void {}

  private onUserStatusUpdate(status: UserStatusSummary): void {
    if (isValid(status) && !this.isReady) {
      this.isReady = true;
      this.lumeoService?.startKeepAliveTimer();
      this.proxy?.setStatusToConnected();
      this.publishEvent(EventMessage.QV_EVENT_READY);
    }
    const { tokenStatus } = status;
    if (tokenStatus === TokenStatus.TOKEN_REFRESH || tokenStatus === TokenStatus.TOKEN_EXPIRED) {
      this.publishEvent(EventMessage.QV_EVENT_TOKEN_REFRESH_REQUIRED);
    }
  }

  private onUserStatusError(error: unknown): void {
    log.error`GRPCWebCorvaneServicesBase::constructor | Failed to complete adviseUser`;
    this.isReady = false;
    this.publishEvent(EventMessage.QV_EVENT_ERROR_UNABLE_TO_AUTHENTICATE, error);
  }
}

function isValid({ sessionStatus, tokenStatus }: UserStatusSummary): boolean {
  return sessionStatus === SessionStatus.SESSION_OK && tokenStatus === TokenStatus.TOKEN_OK;
}
