import ko from 'knockout';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import {
  createDisplayLink,
  type DisplayLinkViewModel,
} from '#pelori/shapes/displaylink/DisplayLinkViewModel.ts';
import { RootLink, type RootLinkConfig } from '#pelori/shapes/displaylink/RootLink.ts';

/** A display as the station describes it. */
export interface DisplayLinkDefinition {
  Title?: string | null;
  Url?: string | null;
  AlarmGroup?: string | null;
  /** False, or a text that says so, when the touch panel can't show the display. */
  AllowOtp?: unknown;
}

interface DisplayGroupLinkConfig extends RootLinkConfig {
  associatedDisplay?: string | null;
  displayGroupLinkImg?: string;
  links?: readonly DisplayLinkDefinition[] | null;
}

/** Leads to the links of an asset, of the system or of the operator's favourites. */
export class DisplayGroupLinkViewModel extends RootLink {
  override VIEW_TEMPLATE_NAME = 'displaygrouplink';
  /** The style class that gives the group a picture. */
  readonly displayGroupLinkImg = ko.observable('');
  /** The address of the display that opens with the group. */
  associatedDisplay: string | null | undefined;

  override initialise(config: DisplayGroupLinkConfig): void {
    super.initialise(config);
    const { associatedDisplay, displayGroupLinkImg, links } = config;
    this.associatedDisplay = associatedDisplay;
    if (displayGroupLinkImg) this.displayGroupLinkImg(displayGroupLinkImg);
    this.links(Array.isArray(links) ? links.filter(Boolean).map(toDisplayLink) : []);
  }

  update(
    title: string,
    alarmGroup: string,
    links: DisplayLinkViewModel[],
    associatedDisplay: string | null | undefined,
  ): void {
    this.change(title, alarmGroup, links);
    this.associatedDisplay = associatedDisplay;
  }
}

export function createDisplayGroupLink(config: DisplayGroupLinkConfig): DisplayGroupLinkViewModel {
  return CellViewModelSelector.createViewModel(
    'displaygrouplink',
    config,
  ) as unknown as DisplayGroupLinkViewModel;
}

function toDisplayLink({ Title, Url, AlarmGroup, AllowOtp }: DisplayLinkDefinition): DisplayLinkViewModel {
  return createDisplayLink({
    title: Title,
    url: Url,
    alarmGroup: AlarmGroup,
    allowDelete: false,
    blockOtp: String(AllowOtp).toLowerCase() === 'false',
  });
}
