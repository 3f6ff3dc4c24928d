import { createFileRegistry, fromBinary, type Message } from '@bufbuild/protobuf';
import type { GenMessage, GenService } from '@bufbuild/protobuf/codegenv2';
import { FileDescriptorSetSchema } from '@bufbuild/protobuf/wkt';
import protobuf from 'protobufjs';
import descriptor, { type IFileDescriptorSet } from 'protobufjs/ext/descriptor.js';

const SCHEMA = 'src/services/wire/proto/Lumeo.proto';

interface Method<Kind> {
  methodKind: Kind;
  input: GenMessage<Message>;
  output: GenMessage<Message>;
}

/** The methods that pages call. */
export type LumeoService = GenService<{
  register: Method<'unary'>;
  recv: Method<'server_streaming'>;
  sendOne: Method<'unary'>;
}>;

/** Describes the message bus to the server's own implementation of the wire, straight from the schema. */
export async function lumeoService(): Promise<LumeoService> {
  const root = await new protobuf.Root().load(SCHEMA, { keepCase: true });
  const files = root.toDescriptor('proto3') as IFileDescriptorSet;
  // The reader wants imports first and every type by its full name.
  files.file?.reverse();
  for (const file of files.file ?? []) {
    for (const message of file.messageType ?? []) {
      const type = root.lookupType(`${file.package}.${message.name}`);
      for (const field of message.field ?? []) {
        if (!field.typeName) continue;
        field.typeName = type.lookup(field.typeName)?.fullName ?? `${type.fullName}.${field.typeName}`;
      }
    }
  }
  const bytes = descriptor.FileDescriptorSet.encode(files).finish();
  const service = createFileRegistry(fromBinary(FileDescriptorSetSchema, bytes)).getService('kyv.Lumeo');
  if (!service) throw new Error(`${SCHEMA} has no service kyv.Lumeo`);
  return service as LumeoService;
}
