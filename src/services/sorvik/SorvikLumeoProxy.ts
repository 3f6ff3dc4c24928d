import { Observable, type Subscriber } from 'rxjs';
import { ComUtils } from '#core/interop/ComUtils.ts';
import {
  type SafeArray,
  type StationSilverlightServices,
  sorvikEnvironmentExists,
  stationHost,
} from '#core/interop/StationHost.ts';
import type { ILumeoProxy, RequestCapsule } from '#services/services/ILumeoProxy.ts';
import { log } from '#services/utils/log.ts';
import { Capsule } from '#services/wire/generated/Lumeo.js';

/** Sends and receives capsules through the operator station, which has the connection to the server. */
export class SorvikLumeoProxy implements ILumeoProxy {
  /** The reply capsules, for one observer; absent outside the station. */
  receiveHandler: Observable<Capsule> | undefined;

  private silverlightServices: StationSilverlightServices | undefined;
  private receiveObserver: Subscriber<Capsule> | undefined;

  constructor() {
    const services = stationHost()?.SilverlightServices;
    if (services == null) {
      if (sorvikEnvironmentExists()) {
        log.error`SorvikLumeoProxy::constructor | Could not find SilverlightServices on window`;
      } else {
        log.info`SorvikLumeoProxy::constructor | Window external not defined, not running in Station`;
      }
      return;
    }
    this.silverlightServices = services;
    this.receiveHandler = new Observable((observer) => {
      this.receiveObserver = observer;
    });
    services.registerRecv((message) => this.handleResponse(message));
  }

  /** The number that the replies will carry, or null when nothing was sent. */
  send(capsule: RequestCapsule): number | null {
    log.debug`SorvikLumeoProxy::send | Sending capsule`;
    const message = encodeCapsuleAsSafeArray(capsule);
    return message && this.silverlightServices ? this.silverlightServices.send(message) : null;
  }

  /** The station keeps the callback; without an observer it does nothing. */
  dispose(): void {
    this.receiveHandler = undefined;
    this.receiveObserver?.complete();
    this.receiveObserver = undefined;
    this.silverlightServices = undefined;
  }

  private handleResponse(message: SafeArray): void {
    if (!this.receiveObserver) return;
    log.debug`SorvikLumeoProxy::handleResponse | Received capsule`;
    const capsule = decodeCapsuleFromSafeArray(message);
    if (!capsule) return;
    const { topic, reqno, payload } = capsule;
    log.debug`SorvikLumeoProxy::handleResponse | Received capsule | topic: ${topic}, reqNo: ${reqno}, payload url: ${payload?.type_url}, payload size: ${payload?.value.length}`;
    this.receiveObserver.next(capsule);
  }
}

function encodeCapsuleAsSafeArray(capsule: RequestCapsule): SafeArray | null {
  try {
    return ComUtils.jsArrayToSafeArray([...Capsule.encode(capsule)]);
  } catch {
    log.error`SorvikLumeoProxy::encodeCapsuleAsSafeArray | Unable to encode capsule | Topic: ${capsule.topic}, ReqNo: 0`;
    return null;
  }
}

function decodeCapsuleFromSafeArray(message: SafeArray): Capsule | null {
  try {
    log.debug`SorvikLumeoProxy::decodeCapsuleFromSafeArray | Processing Safe Array | lBound: ${message.lbound(1)}, uBound: ${message.ubound(1)}`;
    return Capsule.decode(Uint8Array.from(ComUtils.safeArrayToJsArray<number>(message)));
  } catch (error) {
    log.error`SorvikLumeoProxy::decodeCapsuleFromSafeArray | Unable to decode capsule | ${error}`;
    return null;
  }
}
