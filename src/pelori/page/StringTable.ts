/*
 * Turns a text's key into the words to show. The key leads to a number and an English default; the
 * number is put to the station first, then looked up in the mobile host's table, and the default
 * comes last. That table is read through the host's plugin at the first need and kept in a static
 * field for all callers until it is loaded again. A read that fails leaves an empty table, so
 * translation goes on with the other sources.
 */
import { askStation } from '#core/interop/askStation.ts';
import { EquipmentAppOptions } from './EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

/**
 * Each text's number in the string resources of the station and the mobile apps, and its English default. Whoever asks
 * for a text fills in its placeholders, such as #{TIME}.
 */
const texts = {
  title: [300, 'Equipment'],
  liveupdate: [301, 'Live Update:'],
  on: [302, 'On'],
  off: [303, 'Off'],
  sortby: [304, 'Sort by:'],
  parameter: [305, 'Parameter'],
  value: [306, 'Value'],
  relatedequipment: [307, 'Related Equipment'],
  notfound: [308, 'not found'],
  equipment: [309, 'Equipment'],
  display: [310, 'Display:'],
  items: [311, 'items'],
  emptytable: [312, 'No items'],
  processing: [313, 'Processing'],
  zerorecords: [314, 'No records to display'],
  unknownshape: [315, '---'],
  consoledegraded: [316, 'Equipment is not viewable on this Station when the Server is unavailable'],
  allequipment: [317, 'All Equipment'],
  scadaconsoledegraded: [
    318,
    'SCADA Controller summary is not viewable on this Station when the Server is unavailable',
  ],
  disp: [319, 'Display'],
  returnto: [320, 'Return to'],
  in: [321, 'in'],
  equipmentsummary: [322, 'Equipment Summary'],
  rootasset: [323, 'Root Asset'],
  favourites: [324, 'Favourites'],
  system: [325, 'System'],
  save: [326, 'Save'],
  delete: [327, 'delete'],
  myplant: [328, 'My Plant'],
  back: [329, 'Back'],
  chooseList: [330, 'Select a List'],
  newList: [331, 'New List'],
  saveList: [332, 'Save List'],
  editList: [333, 'Edit List'],
  copyList: [334, 'Copy List'],
  deleteList: [335, 'Delete List'],
  clearList: [336, 'Clear'],
  invalidname: [337, 'Please Enter a Valid Name'],
  invalidasset: [338, 'Please Select an Asset'],
  listnameplaceholder: [339, 'List Name'],
  assetnameplaceholder: [340, 'Associated Asset'],
  cancelbutton: [341, 'Cancel'],
  submitbutton: [342, 'OK'],
  search: [343, 'Search'],
  assets: [344, 'Assets'],
  confirmDeleteList: [345, 'Delete List: '],
  summary: [346, 'Summary'],
  showremediation: [347, 'Show remediation steps'],
  hideremediation: [348, 'Hide remediation steps'],
  noItemsFound: [349],
  cannotConnectToServer: [350, 'Cannot connect to server'],
  cannotConnectToServerHelp: [
    351,
    'There were issues connecting to the server. Please try refreshing the page or logging in again. If issues persist contact your system administrator',
  ],
  lostConnection: [352, 'Connection to the server has been lost'],
  durationSec: [353, '#{TIME} second'],
  durationSecs: [354, '#{TIME} seconds'],
  durationMin: [356, '#{TIME} minute'],
  durationMins: [357, '#{TIME} minutes'],
  durationHr: [358, '#{TIME} hour'],
  durationHrs: [359, '#{TIME} hours'],
  durationDay: [360, '#{TIME} day'],
  durationDays: [361, '#{TIME} days'],
  lastUpdate: [362, 'Last updated #{DURATION} ago. Attempting to reconnect...'],
  logout: [363, 'Log Out'],
  cancelLogout: [364, 'Stay Logged In'],
  sessionExpiring: [365, 'Session timeout'],
  sessionExpiringInfo: [
    366,
    'You have been idle for too long and will be automatically logged out in #{DURATION}',
  ],
  unsupportedView: [367, '#{NAME} cannot be shown'],
  unsupportedViewDetail: [368, 'Sorry this page cannot viewed in the browser. Support is coming soon...'],
  genericViewName: [369, 'This page'],
  showToday: [370, 'Show today'],
  cookieAcceptance: [371, 'This website uses cookies'],
  cookieAcceptanceDetails: [
    372,
    'Hello. Your privacy is important to us. We use cookies to enhance the security of this website. By using this site, you consent to the use of cookies. Full details of Quorvant’s use of cookies can be found in the Privacy Statement',
  ],
  cookieAcceptanceAction: [373, 'Click here to never show this message again'],
  privacyStatement: [374, 'Privacy Statement'],
  ascending: [375, 'Ascending'],
  descending: [376, 'Descending'],
  notLive: [null, 'Not live'],
  lastUpdateAge: [null, 'Last updated #{DURATION} ago'],
  noAnswer: [null, 'The server does not answer'],
  historyNotLoaded: [null, 'This part of the history could not be loaded'],
  noTrend: [null, 'Trends can’t be shown in this app'],
  tryAgain: [null, 'Try again'],
  close: [null, 'Close'],
  clearSearch: [null, 'Clear search'],
  leaveList: [null, 'Leave the list'],
  creatingList: [null, 'Creating '],
  createdList: [null, ' created'],
  savingList: [null, 'Saving '],
  savedList: [null, ' saved'],
  notSavedList: [null, ' could not be saved'],
  changedListHelp: [null, 'Somebody else has changed it. Save it again to replace what they have saved.'],
  lostList: [null, ' has been renamed or deleted'],
  lostListHelp: [null, 'What you have ticked and not saved stays ticked, for another list.'],
  deletingList: [null, 'Deleting '],
  deletedList: [null, ' deleted'],
  notDeletedList: [null, ' could not be deleted'],
  cloningList: [null, 'Copying '],
  clonedList: [null, ' copied'],
  noSuchDisplay: [null, 'The server has no such display'],
  unreadableDisplay: [null, 'What the server sent for it can’t be read'],
  favouritesNotSaved: [null, 'The favourites could not be saved'],
  missingAlarms: [null, 'Some alarms can’t be shown'],
} as const satisfies Record<string, readonly [id: number | null, text?: string]>;

/**
 * The keys for which a text is certain. An entry added without a default has to be excluded here
 * too: the compiler doesn't hold the first overload's promise against the table.
 */
type TextWithDefault = Exclude<keyof typeof texts, 'noItemsFound'>;

/**
 * The keys are the numbers written as text; looking up 300 finds "300", since property names are
 * strings.
 */
type MobileTable = Record<string, string>;

/** The mobile host's texts by number; one platform has the member, the other the function. */
interface StringTablePlugin {
  /**
   * A string is taken as JSON, here and from the function.
   */
  stringTable?: MobileTable | string;
  getStringTable?(): MobileTable | string;
}

/** The application's texts: the station's, else the mobile host's, else the English defaults. */
export class StringTable {
  /**
   * Undefined means not read yet, an empty record means read without a result. The difference
   * keeps a host without texts from being asked at each translation.
   */
  private static _stringTable: MobileTable | undefined;

  /**
   * This overload has to stand first: the wider one accepts these keys as well and would make
   * their result possibly undefined.
   */
  static translateString(key: TextWithDefault): string;
  static translateString(key: string): string | undefined;
  static translateString(key: string): string | undefined {
    // Own members only: "toString" would otherwise find an inherited function, and taking that
    // apart as a list would throw.
    if (!Object.hasOwn(texts, key)) return undefined;
    const [id, text]: readonly [number | null, string?] = texts[key as keyof typeof texts];
    // Texts without a number are unknown to both hosts, so they stay English and cause no call.
    if (id === null) return text;
    const mobileTable = StringTable._stringTable ?? StringTable.loadPluginStringTable();
    // An empty text counts as none.
    const stationText = askStation('TranslateString', (station) => station.translateString(id), null);
    // For "save" the station is asked for 326, then the mobile table, and "Save" is left if
    // neither has it. "noItemsFound" has no default, so it ends as undefined when both hosts lack
    // 349.
    return stationText || mobileTable[id] || text;
  }

  /** Reads the mobile host's table again; the first translation does so by itself. */
  static loadPluginStringTable(): MobileTable {
    // Covers a missing plugin, a failed read and a JSON null alike, so the field is set after each
    // call and lookups need no check.
    StringTable._stringTable = readPluginStringTable() ?? {};
    return StringTable._stringTable;
  }
}

function readPluginStringTable(): MobileTable | undefined {
  // The try spans the plugin's own function as well as the parsing, so a fault in either is logged
  // and costs only the mobile texts.
  try {
    const plugin = EquipmentAppOptions.getPlugin<StringTablePlugin>();
    // The member wins; the function is called only when the member is null or undefined, and as a
    // method, so that it can use `this`.
    const table = plugin?.stringTable ?? plugin?.getStringTable?.();
    // A record is kept as it is, not copied: what the host changes in it later shows in the next
    // translation.
    return typeof table === 'string' ? JSON.parse(table) : table;
  } catch (error) {
    PeloriFunctionalLogger.exception(error, 'StringTable::loadPluginStringTable');
    return undefined;
  }
}
