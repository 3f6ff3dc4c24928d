import ko from 'knockout';
import type { ContentLinksDefinition } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { type LinkRecord, LinkViewModel } from './LinkViewModel.ts';

interface GroupRecord {
  icon: string | null;
  label: string | null;
  items?: readonly LinkRecord[];
}

export class ContentGroupViewModel {
  /** File name of the group's picture. */
  readonly icon: string | null;
  readonly label: string;
  readonly items: readonly LinkViewModel[];
  readonly listHidden = ko.pureComputed(() => this.items.length <= 1);
  readonly enabled = ko.pureComputed(() => this.items.length > 0);
  readonly listEnabled = ko.pureComputed(() => this.items.length > 1);
  /** What the group's button opens. */
  readonly firstItem = ko.pureComputed(() => this.items[0] ?? null);

  constructor({ icon, label, items = [] }: GroupRecord) {
    this.icon = icon;
    this.label = label ?? '-';
    this.items = items.map(() => new LinkViewModel());
    this.update(items);
  }

  isOfSameForm({ icon, label, items }: GroupRecord): boolean {
    return icon === this.icon && (label ?? '-') === this.label && items?.length === this.items.length;
  }

  update(records: readonly LinkRecord[]): void {
    for (const [index, link] of this.items.entries()) {
      link.command.reset();
      link.onDataUpdate(records[index]);
    }
  }
}

/** The ways on from what is shown, such as the other views of an equipment. */
export class ContentLinksViewModel {
  readonly VIEW_TEMPLATE_NAME = 'kyvContentLinksControl';
  readonly contentGroups = ko.observableArray<ContentGroupViewModel>();
  /** Names the view on display, where there is room for one only. */
  readonly currentLabel = ko.pureComputed(() => {
    const links = this.contentGroups().flatMap(({ items }) => items);
    return links.find(({ isCurrent }) => isCurrent())?.label() ?? 'Views';
  });

  /** Groups stay while their form does: the operator can press the next link from where the focus is. */
  processItems({ groups }: ContentLinksDefinition): void {
    const isOffered = ({ command }: LinkRecord) =>
      !EquipmentAppOptions.hideExternalContentLinks ||
      command?.action !== Constants.CONTENT_LINK_ACTION_NAVIGATEEXTERNAL;
    const shown = groups
      .map((group) => ({ ...group, items: ((group.items ?? []) as LinkRecord[]).filter(isOffered) }))
      .filter(({ items }) => items.length > 0);
    const previous = this.contentGroups.peek();
    this.contentGroups(
      shown.map((group, index) => {
        const kept = previous[index];
        if (!kept?.isOfSameForm(group)) return new ContentGroupViewModel(group);
        kept.update(group.items);
        return kept;
      }),
    );
  }
}
