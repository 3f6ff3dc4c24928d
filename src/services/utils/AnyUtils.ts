import type { Any } from '#services/wire/generated/Lumeo.js';

export class AnyUtils {
  static readonly messageUrlPrefix = 'type.googleapis.com/';

  static packAny(typeName: string, value: Uint8Array): Any {
    return { type_url: AnyUtils.messageUrlPrefix + typeName, value };
  }
}
