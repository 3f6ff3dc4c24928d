import type { MessageBus } from './MessageBus.ts';

export class ServiceBase {
  constructor(protected readonly lumeo: MessageBus) {}

  dispose(): void {}
}
