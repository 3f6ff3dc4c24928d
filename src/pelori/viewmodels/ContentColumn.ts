import ko from 'knockout';
import type { ContentViewModelBase } from './ContentViewModelBase.ts';

/** Sections one below the other. */
export class ContentColumn {
  readonly items = ko.observableArray<ContentViewModelBase>();
}
