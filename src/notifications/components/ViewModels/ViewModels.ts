import type { DataModels } from '#notifications/components/DataModels/DataModels.ts';

/** The visible part of one list. */
export class ViewModels {
  constructor(
    readonly dataModels: DataModels,
    readonly listItemTemplate: string,
  ) {}

  initialise(_host: HTMLElement): void {}

  dispose(): void {}
}
