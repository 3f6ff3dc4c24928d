import { concat, concatMap, EMPTY, type Observable, type ObservableInput, of, throwError, timer } from 'rxjs';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import * as equipment from '#services/wire/generated/EquipmentServices.js';
import * as lumeo from '#services/wire/generated/Lumeo.js';
import * as notification from '#services/wire/generated/Notification.js';
import * as pointData from '#services/wire/generated/PointData.js';
import type { MessageType } from '#services/wire/MessageType.ts';
import type { ReceivedCapsule } from './MessageBusServer.ts';

/** Any number of replies, now or later; an error becomes an alert. */
export type Answer = (payload: lumeo.Any) => ObservableInput<lumeo.Any>;

/** What a test makes the server do, as a record that also travels as JSON. */
export interface Script {
  /** The replies to each request on a topic, in place of the plant's; without any the request stays unanswered. */
  answers?: Record<string, ScriptedReply[]>;
  /** `signInPage` is where every request for the session is sent on to. */
  session?: { refused?: boolean; life?: number; signInPage?: string };
  /** While true, every request lies unanswered; what is given up by then is never carried out. */
  frozen?: boolean;
  /** Cuts every open connection now. */
  drop?: boolean;
}

/** One message, an alert that fails the request, or the end of every connection; each after its delay. */
export interface ScriptedReply {
  /** Name of the message. */
  type?: string;
  /** Its fields; `def` and `updateInfo` as the records that their JSON texts hold. */
  fields?: Record<string, unknown>;
  alert?: string;
  drop?: boolean;
  /** Milliseconds since the reply before. */
  delay?: number;
}

// The notifications' schema repeats names of the equipment manager's, whose messages are the ones in use.
const MESSAGES: Record<string, unknown> = { ...notification, ...lumeo, ...pointData, ...equipment };

export function messageType(name: string): MessageType<Record<string, unknown>> {
  const type = MESSAGES[name] as Partial<MessageType<Record<string, unknown>>> | undefined;
  if (!type?.encode) throw new Error(`There is no message ${name}`);
  return type as MessageType<Record<string, unknown>>;
}

/** Throws when a reply is no message of the wire. */
export function scriptedAnswer(script: readonly ScriptedReply[], drop: () => void): Answer {
  const replies = script.map(({ type, fields = {}, alert, drop: drops, delay = 0 }) => {
    const payload = type && AnyUtils.packAny(`kyv.${type}`, messageType(type).encode(withTexts(fields)));
    return timer(delay).pipe(
      concatMap((): Observable<lumeo.Any> => {
        if (alert != null) return throwError(() => new Error(alert));
        if (drops) drop();
        return payload ? of(payload) : EMPTY;
      }),
    );
  });
  return () => concat(...replies);
}

/** A request as a test reads it. */
export function readableRequest({ topic, reqno, payload }: ReceivedCapsule): object {
  const type = payload.type_url.replace(/^.*[/.]/, '');
  return {
    topic,
    reqno,
    type,
    fields: type in MESSAGES ? messageType(type).decodeForJson(payload.value) : {},
  };
}

function withTexts(fields: Record<string, unknown>): Record<string, unknown> {
  const texts = ['def', 'updateInfo'].filter((name) => typeof fields[name] === 'object');
  return { ...fields, ...Object.fromEntries(texts.map((name) => [name, JSON.stringify(fields[name])])) };
}
