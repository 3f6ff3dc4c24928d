import ko from 'knockout';
import type { ContentLinksDefinition } from '#pelori/ViewDefinition.ts';
import { LinkViewModel } from './LinkViewModel.ts';

export class ContentGroupViewModel {
  readonly icon: string | null;
  readonly label: string;
  readonly items: readonly LinkViewModel[];

  constructor({ icon, label, items = [] }: ContentLinksDefinition['groups'][number]) {
    this.icon = icon;
    this.label = label ?? '-';
    this.items = items.map((record) => {
      const link = new LinkViewModel();
      link.onDataUpdate(record as Parameters<LinkViewModel['onDataUpdate']>[0]);
      return link;
    });
  }
}

/** The other views of what is shown. */
export class ContentLinksViewModel {
  readonly VIEW_TEMPLATE_NAME = 'kyvContentLinksControl';
  readonly contentGroups = ko.observableArray<ContentGroupViewModel>();

  processItems({ groups }: ContentLinksDefinition): void {
    this.contentGroups(
      groups.map((group) => new ContentGroupViewModel(group)).filter(({ items }) => items.length > 0),
    );
  }
}
