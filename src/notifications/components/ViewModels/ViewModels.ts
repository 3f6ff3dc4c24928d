import type { DataModels } from '#notifications/components/DataModels/DataModels.ts';
import { injectTemplates } from '#notifications/templates/templates.ts';
import { injectSvgSpriteToHtmlBody } from '#primitives/components/shared/injectSvgSpriteToHtmlBody.ts';
import { NotificationsViewModelCollection } from './NotificationsViewModelCollection.ts';

/** The visible part of one list. */
export class ViewModels {
  private readonly collection: NotificationsViewModelCollection;

  constructor(dataModels: DataModels, listItemTemplate: string) {
    this.collection = new NotificationsViewModelCollection(dataModels, listItemTemplate);
  }

  initialise(host: HTMLElement): void {
    injectSvgSpriteToHtmlBody();
    injectTemplates();
    this.collection.initialise(host);
  }

  dispose(): void {
    this.collection.dispose();
  }
}
