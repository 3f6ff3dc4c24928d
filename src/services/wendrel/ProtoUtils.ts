import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { Any, Capsule } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { installedPlugin } from './Plugin.ts';

/** Packs and unpacks payloads; a byte string holds one character per byte. */
export class ProtoUtils {
  static readonly urlPrefix = AnyUtils.messageUrlPrefix;

  /** Without fields the message is empty, and the host's log tells so. */
  static buildAnyMessage<Value>(
    type: MessageType<Value>,
    typeName: string,
    fields: Fields<Value> | null,
  ): Any {
    if (fields == null) installedPlugin()?.logError(`${typeName}: object expected`);
    return AnyUtils.packAny(typeName, type.encode(fields ?? ({} as Fields<Value>)));
  }

  static decodeAnyMessage<Value>(type: MessageType<Value>, message: Any): Value {
    return type.decode(message.value);
  }

  static decodeArrayToAnyMessage(bytes: ArrayLike<number>): Any {
    return Any.decode(Uint8Array.from(bytes));
  }

  static encodeBuiltAnyMessage(message: Any, asText?: true): string;
  static encodeBuiltAnyMessage(message: Any, asText: boolean): string | Uint8Array;
  static encodeBuiltAnyMessage(message: Any, asText = true): string | Uint8Array {
    const bytes = Any.encode(message);
    return asText ? ProtoUtils.encodeBytesToString(bytes) : bytes;
  }

  static buildEncodedAnyMessage<Value>(
    type: MessageType<Value>,
    typeName: string,
    fields: Fields<Value> | null,
    asText = true,
  ): string | Uint8Array {
    return ProtoUtils.encodeBuiltAnyMessage(ProtoUtils.buildAnyMessage(type, typeName, fields), asText);
  }

  static packCapsule(payload: Any, reqno: string, topic: string): string {
    return ProtoUtils.encodeBytesToString(Capsule.encode({ reqno, payload, topic }));
  }

  static unpackCapsule(text: string): Capsule {
    return Capsule.decode(ProtoUtils.decodeStringToBytes(text));
  }

  static encodeBytesToString(bytes: Uint8Array): string {
    return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
  }

  static decodeStringToBytes(text: string): Uint8Array {
    return Uint8Array.from(text, (character) => character.charCodeAt(0));
  }
}
