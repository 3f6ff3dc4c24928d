import protobuf from 'protobufjs/minimal.js';

/** What a caller may give of a record: any part, at any depth; bytes also as base64 text. */
export type Fields<Value> = Value extends Uint8Array
  ? Uint8Array | number[] | string
  : Value extends (infer Item)[]
    ? Fields<Item>[]
    : Value extends object
      ? { [Key in keyof Value]?: Fields<Value[Key]> | null }
      : Value;

/** Turns plain records into the bytes of one message type and back. */
export interface MessageType<Value> {
  /** An absent or null field stays off the wire. Throws for a value that its field can't hold. */
  encode(fields: Fields<Value>): Uint8Array;
  /**
   * Absent numbers and enumerations are 0, texts and lists empty, messages null; 64-bit integers are decimal texts,
   * since a number can't hold them all.
   */
  decode(bytes: Uint8Array): Value;
  /**
   * As `decode` and faster, for what arrives all the time: the fields read the same, but those that were absent are
   * not the record's own, so it can't be copied or compared.
   */
  read(bytes: Uint8Array): Value;
  /** As `decode`, with byte fields as base64 text. */
  decodeForJson(bytes: Uint8Array): Value;
}

interface Codec {
  encode(fields: object, writer: protobuf.Writer): protobuf.Writer;
  /** The absent fields are those of the message's prototype. */
  decode(reader: protobuf.Reader): object;
}

/** Gives 64-bit integers as decimal texts. */
class TextReader extends protobuf.Reader {
  /** One text in another encoding ("°C" from an old controller) must not cost the whole reply. */
  override stringVerify(): string {
    return this.string();
  }
}
for (const type of ['int64', 'uint64', 'sint64', 'fixed64', 'sfixed64'] as const) {
  const read = protobuf.Reader.prototype[type];
  Object.defineProperty(TextReader.prototype, type, {
    value(this: protobuf.Reader) {
      return String(read.call(this));
    },
  });
}

/** Refuses what a type can't hold and would otherwise leave as an empty text or a zero. */
class StrictWriter extends protobuf.Writer {}
const isText = (value: unknown) => typeof value === 'string';
const isBytes = (value: unknown) => isText(value) || value instanceof Uint8Array || Array.isArray(value);
const isNumber = (value: unknown) =>
  typeof value === 'number' || (typeof value !== 'object' && !Number.isNaN(Number(value)));
for (const [accepts, types] of [
  [isText, ['string']],
  [isBytes, ['bytes']],
  [isNumber, ['int32', 'uint32', 'sint32', 'int64', 'uint64', 'sint64', 'float', 'double']],
] as const) {
  for (const type of types) {
    const write = protobuf.Writer.prototype[type] as (value: unknown) => protobuf.Writer;
    Object.defineProperty(StrictWriter.prototype, type, {
      value(this: protobuf.Writer, value: unknown) {
        if (accepts(value)) return write.call(this, value);
        throw new TypeError(`A field of the type ${type} can't hold a value of the type ${typeof value}`);
      },
    });
  }
}

export function messageType<Value>(codec: Codec): MessageType<Value> {
  const read = (bytes: Uint8Array) => codec.decode(new TextReader(bytes)) as Value;
  return {
    encode: (fields) => codec.encode(fields as object, new StrictWriter()).finish(),
    decode: (bytes) => toRecord(read(bytes), (value) => value) as Value,
    read,
    decodeForJson: (bytes) => toRecord(read(bytes), toBase64) as Value,
  };
}

/** A plain copy that holds every field. */
function toRecord(value: unknown, toBytes: (bytes: Uint8Array) => unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Uint8Array) return toBytes(value);
  if (Array.isArray(value)) return value.map((item) => toRecord(item, toBytes));
  const record: Record<string, unknown> = {};
  // The prototype's fields belong to the message.
  for (const field in value) record[field] = toRecord(value[field as keyof typeof value], toBytes);
  return record;
}

function toBase64(bytes: Uint8Array): string {
  return protobuf.util.base64.encode(bytes, 0, bytes.length);
}
