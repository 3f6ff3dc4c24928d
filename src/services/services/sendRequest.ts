import { type Observable, throwError } from 'rxjs';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';

/**
 * Packs a request under its message name, which is the last part of its topic. One that holds what its message can't
 * fails its stream.
 */
export function sendRequest<Request>(
  bus: MessageBus,
  topic: `${string}::${string}::${string}`,
  type: MessageType<Request>,
  fields: Fields<Request>,
  multiResponse = false,
): Observable<Any> {
  const name = topic.slice(topic.lastIndexOf('::') + 2);
  let message: Uint8Array;
  try {
    message = type.encode(fields);
  } catch (error) {
    return throwError(() => error);
  }
  return bus.send(topic, AnyUtils.packAny(`kyv.${name}`, message), multiResponse);
}
