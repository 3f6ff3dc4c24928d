import ko from 'knockout';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';

/** Sections one below the other. */
export class ContentColumn {
  readonly items = ko.observableArray<ContentViewModelBase>();
}
