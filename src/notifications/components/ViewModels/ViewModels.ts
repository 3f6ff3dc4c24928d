import type { DataModels } from '#notifications/components/DataModels/DataModels.ts';
import { injectTemplates } from '#notifications/templates/templates.ts';
import iconSheet from '#primitives/symbol-defs.svg?raw';
import { NotificationsViewModelCollection } from './NotificationsViewModelCollection.ts';

const ICON_SHEET_ID = 'symbol-defs';

/** The visible part of one list. */
export class ViewModels {
  private readonly collection: NotificationsViewModelCollection;

  constructor(dataModels: DataModels, listItemTemplate: string) {
    this.collection = new NotificationsViewModelCollection(dataModels, listItemTemplate);
  }

  initialise(host: HTMLElement): void {
    this.injectSvgSpriteToHtmlBody(ICON_SHEET_ID, iconSheet);
    injectTemplates();
    this.collection.initialise(host);
  }

  /** The icons of all lists on the page, where the page has named no sheet of its own. */
  injectSvgSpriteToHtmlBody(id: string, sheet: string): void {
    if (document.getElementById(id)) return;
    const container = document.createElement('div');
    container.id = id;
    container.innerHTML = sheet;
    document.body.append(container);
  }

  dispose(): void {
    this.collection.dispose();
  }
}
