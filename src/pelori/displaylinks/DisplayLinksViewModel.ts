import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import type { DirectDataSubscription } from '#pelori/data/GenericDataProvider.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { PageUrl } from '#pelori/page/PageUrl.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { passFocus } from '#pelori/page/passFocus.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import { tellOperator } from '#pelori/page/tellOperator.ts';
import {
  createDisplayGroupLink,
  type DisplayGroupLinkViewModel,
  type DisplayLinkDefinition,
} from '#pelori/shapes/displaygrouplink/DisplayGroupLinkViewModel.ts';
import {
  createAlarmIcon,
  createAlarmSubscription,
  missingAlarms,
  subscribeToAlarms,
  unsubscribeFromAlarms,
} from '#pelori/shapes/displaylink/alarmGroups.ts';
import {
  createDisplayLink,
  type DisplayLinkViewModel,
} from '#pelori/shapes/displaylink/DisplayLinkViewModel.ts';
import { RootViewModel } from '#pelori/views/RootViewModel.ts';
import type { DisplayLinksView } from './DisplayLinksApp.ts';
import { DisplayLinksLayoutManager } from './DisplayLinksLayoutManager.ts';

interface DisplayGroupLinkDefinition {
  Title?: string | null;
  AssociatedDisplay?: string | null;
  AlarmGroup?: string | null;
  DisplayLinks?: DisplayLinkDefinition[] | null;
}

interface PlantDisplayLinksDefinition {
  Title?: string | null;
  AlarmGroup?: string | null;
  SystemLink?: DisplayGroupLinkDefinition | null;
  AssetLinks?: DisplayGroupLinkDefinition[] | null;
}

/** As the station keeps it for the operator. */
interface FavouriteLinkRecord {
  title: string;
  url: string;
  alarmGroup: string;
}

interface LinksRequest {
  links: readonly DisplayLinkViewModel[];
  title: string;
  /** The groups themselves are to be shown; `links` doesn't count. */
  isDisplayGroupLink: boolean;
}

/** Rows that are made at once; a longer list makes more. */
const POOL_SIZE = 21;
const BLANK_LINK = { title: 'test link', url: '', alarmGroup: '', allowDelete: false, blockOtp: false };
const PULSE_MS = 1000;

/**
 * The display links of a plant on the station's touch panel: the groups of them, or the links of one group. They follow
 * the displays that the station shows. Only what is on screen, and the plant itself, has live alarms.
 */
export class DisplayLinksViewModel extends RootViewModel implements DisplayLinksView {
  /** Template of something to show above the links. */
  readonly mainContentTemplate = ko.observable<string | null>(null);
  readonly currentTitle = ko.observable('');
  readonly plantTitle = ko.observable('');
  readonly displayGroupLinks = ko.observableArray<DisplayGroupLinkViewModel>();
  /** The rows that show a group's links; those that it doesn't need are hidden. */
  readonly displayLinks = ko.observableArray<DisplayLinkViewModel>();
  readonly highlightedLinks = ko.observableArray<DisplayLinkViewModel>();
  /** The plant's alarm. */
  readonly pointParameterViewModel = ko.observable<CellViewModel | null>(null);
  /** Tells that the station refuses alarms; empty while it doesn't. */
  readonly missingAlarms = ko.pureComputed(() =>
    missingAlarms().length > 0 ? StringTable.translateString('missingAlarms') : '',
  );
  readonly showDisplayGroupLinks = ko.observable(true);
  readonly showDisplayLinks = ko.pureComputed(() => !this.showDisplayGroupLinks());
  readonly showHome = this.showDisplayLinks;
  /** The display on screen is a favourite already. */
  readonly disableAddFavourites = ko.observable(true);

  systemLinks!: DisplayGroupLinkViewModel;
  favouriteLinks!: DisplayGroupLinkViewModel;
  /** Where the station keeps the operator's favourites; empty while it refuses to name the operator. */
  favouritesKey = '';
  currentGroupLink: DisplayGroupLinkViewModel | undefined;
  /** The display that opens with a group, until the station shows it. */
  lastCalledAssociatedDisplay: string | null | undefined;
  currentMainOtpUrl: string | undefined;
  alarmGroup: string | undefined;
  subscription: DirectDataSubscription | null = null;

  initialise(): void {
    this.systemLinks = createDisplayGroupLink({
      displayGroupLinkImg: 'systemDisplayGroupLink',
      associatedDisplay: '',
    });
    this.favouriteLinks = createDisplayGroupLink({
      displayGroupLinkImg: 'favouriteDisplayGroupLink',
      associatedDisplay: '',
      title: StringTable.translateString('favourites'),
    });
    this.identifyOperator();
  }

  setDisplayLinks(displayLinksJson: string): void {
    this.clearView();
    this.showDisplayGroupLinks(true);
    this.growPool(POOL_SIZE);
    const definition = parse<PlantDisplayLinksDefinition>(displayLinksJson);
    const { Title, AlarmGroup, SystemLink, AssetLinks } = definition ?? {};
    this.plantTitle(Title ?? StringTable.translateString('myplant'));
    this.currentTitle(this.plantTitle());

    const groups = [this.favouriteLinks];
    if (SystemLink?.DisplayLinks?.length) {
      this.systemLinks = createDisplayGroupLink({
        displayGroupLinkImg: 'systemDisplayGroupLink',
        associatedDisplay: SystemLink.AssociatedDisplay,
        alarmGroup: SystemLink.AlarmGroup,
        title: StringTable.translateString('system'),
        links: SystemLink.DisplayLinks,
      });
      groups.unshift(this.systemLinks);
    }
    this.displayGroupLinks([...groups, ...recordsIn(AssetLinks).map(createAssetGroup)]);

    this.alarmGroup = AlarmGroup ?? '';
    if (!this.alarmGroup) return;
    const icon = createAlarmIcon();
    this.pointParameterViewModel(icon);
    this.subscription = createAlarmSubscription(this.alarmGroup, icon);
    subscribeToAlarms(toList(this.subscription));
  }

  setDefaultPlantTitle(): void {
    this.plantTitle(StringTable.translateString('myplant'));
    this.currentTitle(this.plantTitle());
  }

  /** Takes everything off the screen; the favourites are kept for the next links. */
  clearView(): void {
    log.info`DisplayLinksViewModel::clearView`;
    this.currentTitle('');
    this.clearHighlightedLinks();
    unsubscribeFromAlarms([...this.subscriptionsOnScreen(), ...toList(this.subscription)]);
    this.subscription = null;
    // Without its subscription the icon would show an old state for good.
    this.pointParameterViewModel(null);
    this.displayGroupLinks([]);
    this.displayLinks([]);
  }

  selectDisplayGroupLink(group: DisplayGroupLinkViewModel): void {
    this.clearHighlightedLinks();
    if (group === this.favouriteLinks) this.followOtherPages();
    this.changeDisplayGroupLink(group);
    passFocus('h1');
    const { associatedDisplay: display } = group;
    if (display == null) return;
    this.lastCalledAssociatedDisplay = display;
    askStation('CurrentPage', (station) => station.currentPage(display));
  }

  /** A second press before the display comes up is one too many. */
  selectDisplayLink(link: DisplayLinkViewModel): void {
    if (link.pulsate()) return;
    link.pulsate(true);
    setTimeout(() => link.pulsate(false), PULSE_MS);
    link.selectDisplayLink();
  }

  returnHome(): void {
    if (!this.showHome()) return;
    this.changeLinks({ links: [], title: this.plantTitle(), isDisplayGroupLink: true });
    passFocus('h1');
    DisplayLinksLayoutManager.resizeAll();
  }

  switchAsset(asset: string): void {
    log.info`DisplayLinksViewModel::switchAsset | ${asset}`;
    const group = this.displayGroupLinks().findLast(({ title }) => title() === asset);
    if (group) this.changeDisplayGroupLink(group);
  }

  changeDisplayGroupLink(group: DisplayGroupLinkViewModel): void {
    this.currentGroupLink = group;
    this.changeLinks({ links: group.links(), title: group.title(), isDisplayGroupLink: false });
    DisplayLinksLayoutManager.resizeAll();
  }

  changeLinks({ links, title, isDisplayGroupLink }: LinksRequest): void {
    this.currentTitle(title);
    this.clearHighlightedLinks();
    unsubscribeFromAlarms(this.subscriptionsOnScreen());
    this.showDisplayGroupLinks(isDisplayGroupLink);
    if (!isDisplayGroupLink) this.fillPool(links);
    subscribeToAlarms(this.subscriptionsOnScreen());
  }

  getCurrentLinks(): readonly (DisplayGroupLinkViewModel | DisplayLinkViewModel)[] {
    return this.showDisplayGroupLinks() ? this.displayGroupLinks() : this.displayLinks();
  }

  /** The station has shown a display, in its main window or on the touch panel. */
  transitionComplete(destUrl: string, destIsTouchPanel: boolean, transitionDissallowed: boolean): void {
    this.currentMainOtpUrl = destUrl;
    this.clearPulsate(destUrl);
    if (transitionDissallowed || !destIsTouchPanel) return;
    this.disableAddFavourites(this.isFavourite(destUrl));
    this.clearHighlightedLinks();
    const isAssociatedDisplay = leadsTo(this.lastCalledAssociatedDisplay, destUrl);
    if (isAssociatedDisplay) this.lastCalledAssociatedDisplay = null;
    if (this.searchDisplayGroupLink(destUrl, this.getCurrentLinks(), true) || isAssociatedDisplay) return;
    const group = this.displayGroupLinks().find(({ links }) =>
      this.searchDisplayGroupLink(destUrl, links(), false),
    );
    if (!group) return;
    this.changeDisplayGroupLink(group);
    this.searchDisplayGroupLink(destUrl, this.getCurrentLinks(), true);
  }

  /** Whether one of the items leads to the display; the first that does can be highlighted. */
  searchDisplayGroupLink(
    url: string,
    items: readonly (DisplayGroupLinkViewModel | DisplayLinkViewModel)[],
    highlight: boolean,
  ): boolean {
    const link = findLink(url, items);
    if (link && highlight && !link.highlight()) {
      this.clearHighlightedLinks();
      this.highlightLink(link);
    }
    return link !== undefined;
  }

  highlightLink(link: DisplayLinkViewModel): void {
    link.highlight(true);
    this.highlightedLinks.push(link);
    DisplayLinksLayoutManager.showHighlightedLink();
  }

  clearHighlightedLinks(): void {
    for (const link of this.highlightedLinks.removeAll()) link.highlight(false);
  }

  clearPulsate(url: string): boolean {
    const link = findLink(url, this.getCurrentLinks());
    link?.pulsate(false);
    return link !== undefined;
  }

  /** Whether the touch panel itself asked for the display. */
  calledFromTouchPanel(url: string): boolean {
    const { query } = new PageUrl(url.replaceAll('\\', '/'));
    return query.get(Constants.URL_PARAM_SOURCE) === Constants.DEST_TOUCHPANEL;
  }

  generateFavouritesKey(operatorId: string | null): void {
    // An id may hold characters that a key may not.
    this.favouritesKey = operatorId
      ? String(StrUtils.generateDjb2Hash(operatorId))
      : Constants.DISPLAY_LINKS_FAVOURITES_DEFAULT_KEY;
    log.info`DisplayLinksViewModel::generateFavouritesKey | Operator: ${operatorId} | Key: ${this.favouritesKey}`;
  }

  loadFavourites(stored = this.readFavourites()): void {
    const records = parse<FavouriteLinkRecord[]>(stored);
    this.favouriteLinks.links(recordsIn(records).map(createFavourite));
  }

  /** Adds the display that the touch panel shows. */
  saveFavourite(): void {
    const definition = askStation('GetDisplayLinkDefinitionForOtpDisplay', (station) =>
      station.getDisplayLinkDefinitionForOtpDisplay(),
    );
    const { Title, Url, AlarmGroup } = parse<DisplayLinkDefinition>(definition) ?? {};
    const isKnown = this.followOtherPages();
    if (!Url || !this.favouritesKey) {
      tellOperator(StringTable.translateString('favouritesNotSaved'));
      return;
    }
    if (this.isFavourite(Url)) return;
    const favourite = createFavourite({ title: Title ?? '', url: Url, alarmGroup: AlarmGroup ?? '' });
    if (!this.storeFavourites([...this.favouriteLinks.links(), favourite], isKnown)) return;
    if (this.showsFavourites()) this.showFavourites();
    if (this.showDisplayLinks()) this.searchDisplayGroupLink(Url, this.getCurrentLinks(), true);
    this.disableAddFavourites(true);
  }

  deleteFavourite({ url }: DisplayLinkViewModel): void {
    if (!this.followOtherPages()) {
      tellOperator(StringTable.translateString('favouritesNotSaved'));
      return;
    }
    const others = this.favouriteLinks.links().filter((favourite) => favourite.url !== url);
    if (!this.storeFavourites(others)) return;
    this.showFavourites();
    passFocus('h1');
    this.disableAddFavourites(this.isFavourite(this.currentMainOtpUrl));
  }

  operatorChanged(operatorId: string): void {
    this.generateFavouritesKey(operatorId);
    this.reloadFavourites();
  }

  private growPool(size: number): void {
    const missing = Math.max(size - this.displayLinks().length, 0);
    this.displayLinks.push(...Array.from({ length: missing }, () => createDisplayLink(BLANK_LINK)));
  }

  private fillPool(links: readonly DisplayLinkViewModel[]): void {
    this.growPool(links.length);
    this.displayLinks().forEach((row, index) => {
      const link = links[index];
      if (link) {
        row.update(link.title(), link.alarmGroup, link.url, link.allowDelete(), link.blockOtp());
      } else {
        row.reset();
      }
      row.showLink(link !== undefined);
    });
  }

  private subscriptionsOnScreen(): DirectDataSubscription[] {
    return this.getCurrentLinks().flatMap(({ subscription }) => toList(subscription));
  }

  private isFavourite(url: string | undefined): boolean {
    return url !== undefined && findLink(url, this.favouriteLinks.links()) !== undefined;
  }

  private showsFavourites(): boolean {
    return this.showDisplayLinks() && this.currentGroupLink === this.favouriteLinks;
  }

  private showFavourites(): void {
    this.changeLinks({
      links: this.favouriteLinks.links(),
      title: StringTable.translateString('favourites'),
      isDisplayGroupLink: false,
    });
  }

  private reloadFavourites(stored = this.readFavourites()): void {
    this.loadFavourites(stored);
    if (this.showsFavourites()) this.showFavourites();
    this.disableAddFavourites(this.isFavourite(this.currentMainOtpUrl));
  }

  /**
   * Takes what the station refused to tell before, or other pages have changed: who saves the list saves all of it.
   * False while nobody knows what the station keeps.
   */
  private followOtherPages(): boolean {
    const stored = this.readFavourites();
    if (stored && stored !== toJson(this.favouriteLinks.links())) this.reloadFavourites(stored);
    return stored !== undefined;
  }

  private identifyOperator(): void {
    const operatorId = askStation('OperatorID', (station) => station.getOperatorId());
    if (operatorId !== undefined) this.generateFavouritesKey(operatorId);
  }

  /** JSON text; null when the station has none, undefined when it refuses to tell. */
  private readFavourites(): string | null | undefined {
    if (!this.favouritesKey) this.identifyOperator();
    if (!this.favouritesKey) return undefined;
    const { favouritesKey: key } = this;
    const dictionary = CoreStateManager.getInstance();
    return askStation(
      'Dictionary',
      () => dictionary.getStateFromDisk(key) ?? dictionary.findStateOnDisk(key),
    );
  }

  /**
   * What the station refuses to keep isn't shown as kept either.
   * @param isKnown what the station keeps; a station that lists no entries takes the first favourites unseen
   */
  private storeFavourites(favourites: DisplayLinkViewModel[], isKnown = true): boolean {
    const dictionary = CoreStateManager.getInstance();
    try {
      if (isKnown) dictionary.saveStateToDisk(this.favouritesKey, toJson(favourites));
      else dictionary.addStateToDisk(this.favouritesKey, toJson(favourites));
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'DisplayLinksViewModel::storeFavourites');
      tellOperator(StringTable.translateString('favouritesNotSaved'));
      return false;
    }
    this.favouriteLinks.links(favourites);
    return true;
  }
}

function createAssetGroup(definition: DisplayGroupLinkDefinition): DisplayGroupLinkViewModel {
  const group = createDisplayGroupLink({
    associatedDisplay: definition.AssociatedDisplay,
    alarmGroup: definition.AlarmGroup,
    title: definition.Title,
    links: definition.DisplayLinks,
  });
  group.update(group.title(), group.alarmGroup, group.links(), group.associatedDisplay);
  group.subscribeToAlarm();
  return group;
}

function createFavourite({ title, url, alarmGroup }: FavouriteLinkRecord): DisplayLinkViewModel {
  return createDisplayLink({ title, url, alarmGroup, allowDelete: true, blockOtp: false });
}

function toJson(favourites: readonly DisplayLinkViewModel[]): string {
  const records: FavouriteLinkRecord[] = favourites.map(({ title, url, alarmGroup }) => ({
    title: title(),
    url,
    alarmGroup,
  }));
  return JSON.stringify(records);
}

/** The first link to a display; a group of links has no address of its own. */
function findLink(
  url: string,
  items: readonly (DisplayGroupLinkViewModel | DisplayLinkViewModel)[],
): DisplayLinkViewModel | undefined {
  return items.find((item): item is DisplayLinkViewModel => 'url' in item && leadsTo(item.url, url));
}

/** Asks the station whether two addresses are those of one display. To it, an empty one is part of every other. */
function leadsTo(linkUrl: string | null | undefined, url: string): boolean {
  if (!linkUrl) return false;
  return askStation('UrlAinUrlB', (station) => station.UrlAinUrlB(linkUrl, url), linkUrl === url) === true;
}

/** Leaves out what is no record. */
function recordsIn<Content extends object>(records: readonly Content[] | null | undefined): Content[] {
  return Array.isArray(records) ? records.filter((record) => record && typeof record === 'object') : [];
}

function toList<Item>(item: Item | null): Item[] {
  return item === null ? [] : [item];
}

/** Text that the station keeps or tells; what isn't JSON counts as none. */
function parse<Content>(json: string | null | undefined): Content | null {
  if (!json) return null;
  try {
    return JSON.parse(json);
  } catch (error) {
    PeloriFunctionalLogger.exception(error, `DisplayLinksViewModel::parse | ${json}`);
    return null;
  }
}
