/**
 * The words and numbers that the application's areas exchange with one another, with the operator station, the mobile
 * host and the server. Others compare them exactly, case included.
 */
export class Constants {
  // Page metrics and blinking
  /** Font size of the page body, as the page styles set it. */
  static readonly DEFAULT_FONT_SIZE_REM = 1.4;
  /** Width of the sans-serif font relative to a serif font of the same nominal size. */
  static readonly SANS_SERIF_FONT_SIZE_FACTOR = 0.75;
  /** Period of the document event "BlinkEvent". */
  static readonly ALARM_BLINK_INTERVAL_MS = 500;

  // Equipment model
  /** Point name of the top of the asset model, the home context. */
  static readonly POINT_TOPLEVEL_ASSET = '$ASSETMODEL';
  /** Point name of the root of the equipment lists. */
  static readonly POINT_LISTS = '$LISTMODEL';
  static readonly LABEL_ALL_ASSETS = 'All Assets';
  static readonly POINT_TYPE_EQUIPMENT = 'equipment';
  static readonly POINT_TYPE_ASSET = 'asset';
  static readonly POINT_VISUALIZATION_SUMMARY = 'summary';
  static readonly EQUIPMENT_TYPE_LIST = 'List';

  // Bus topics: commands
  /** Followed by the server's action name. */
  static readonly TOPIC_PREFIX_COMMAND = 'command.';
  static readonly TOPIC_COMMAND_NAVIGATEINTERNAL = 'command.NavigateInternal';
  static readonly TOPIC_COMMAND_NAVIGATEEXTERNAL = 'command.NavigateExternal';
  static readonly TOPIC_COMMAND_LOGOUT = 'command.logout';
  static readonly TOPIC_COMMAND_SESSION_EXPIRED = 'command.sessionExpired';
  static readonly TOPIC_COMMAND_CUSTOM = 'command.Custom';
  /** Not a topic: the custom action of a "command.Custom" message that writes a point value. */
  static readonly TOPIC_CUSTOM_COMMAND_WRITEVALUE = 'WriteValue';
  /** Toggles whether the tree is pinned. */
  static readonly TOPIC_COMMAND_PINTREE = 'command.PinTree';
  static readonly TOPIC_COMMAND_NEWLIST = 'command.NewList';
  static readonly TOPIC_COMMAND_SAVELIST = 'command.SaveList';
  static readonly TOPIC_COMMAND_EDITLIST = 'command.EditList';
  static readonly TOPIC_COMMAND_COPYLIST = 'command.CopyList';
  static readonly TOPIC_COMMAND_DELETELIST = 'command.DeleteList';
  static readonly TOPIC_COMMAND_CLEARLIST = 'command.ClearList';
  /** Message: { message, timeout, type (a callout type), cb (called with the answer) }. */
  static readonly TOPIC_COMMAND_GET_DELETE_CONFIRMATION = 'command.GetDeleteConfirmation';
  /** Message: { list (its name), message (text to show) }. */
  static readonly TOPIC_COMMAND_WAIT_FOR_LIST = 'command.waitForList';
  static readonly TOPIC_COMMAND_INVALIDLISTNAME = 'command.invalidListName';
  static readonly TOPIC_COMMAND_INVALIDASSETNAME = 'command.invalidAssetName';
  /** Action name of a content link, not a topic. */
  static readonly CONTENT_LINK_ACTION_NAVIGATEEXTERNAL = 'NavigateExternal';

  // Bus topics: filters, tables, navigation and menus
  static readonly TOPIC_FILTER_TYPE = 'filter.type';
  static readonly TOPIC_FILTER_TYPE_SPECIFIC = 'filter.typespecific';
  static readonly TOPIC_FILTER_SHORTCUT = 'filter.shortcut';
  static readonly TOPIC_FILTER_CONFIG = 'filterconfig';
  static readonly TOPIC_DATA_UPDATE = 'data.update';
  /** Followed by a table id; the mobile host publishes here. */
  static readonly TOPIC_PREFIX_TABLE_DATA_UPDATE = 'data.update.';
  /** A navigation has completed; its last message tells the current view. */
  static readonly TOPIC_ONNAVIGATE = 'onNavigate';
  /** What the server has been asked to show; null when it owes the page no display. */
  static readonly TOPIC_NAVIGATING = 'navigating';
  /** Followed by an equipment type. */
  static readonly TOPIC_PREFIX_MENU = 'menu.';
  static readonly TOPIC_MENU_LISTS =
    `${Constants.TOPIC_PREFIX_MENU}${Constants.EQUIPMENT_TYPE_LIST}` as const;

  // Bus topics: replies of the mobile host, notifications
  static readonly TOPIC_VIEW_DEFINITION = 'viewDefinition';
  /** Followed by the number of the write that the reply belongs to. */
  static readonly TOPIC_PREFIX_WRITE_POINTDATA = 'write.pointData.';
  static readonly TOPIC_NOTIFICATION_RESPONSE = 'notification.response';
  static readonly TOPIC_EVENT_MANAGER_RESPONSE = 'eventmanager.response';
  static readonly TOPIC_POINT_DATA_RESPONSE = 'pointdata.response';
  /** Message: the notification's view model; the same one hides it again. */
  static readonly TOPIC_SHOW_NOTIFICATION = 'showNotification';
  static readonly TOPIC_HIDE_NOTIFICATION = 'hideNotification';
  /** The page is about to be loaded anew. Message: the address at which that happens. */
  static readonly TOPIC_RELOAD = 'reload';
  static readonly TOPIC_DISCONNECTED = 'disconnected';
  static readonly TOPIC_UNABLE_TO_CONNECT_TO_SERVER = 'unableToConnectToServer';

  // Bus topics: selection, sorting, layout and the pin pane
  static readonly EVENT_SELECTION_CHANGED = 'selectionchanged';
  static readonly EVENT_SORT_CHANGED = 'sortchanged';
  static readonly EVENT_DIRECTION_CHANGED = 'directionchanged';
  static readonly EVENT_SORT_AND_DIRECTION_CHANGED = 'sortanddirectionchanged';
  /** Message may hold equippoint, param, equippointtitle and paramViewName. */
  static readonly EVENT_CURRENT_EQUIPPOINT_CHANGED = 'currentequippointchanged';
  /** Published on every window resize too. */
  static readonly EVENT_CONTENT_AREA_RESIZED = 'contentarearesized';
  static readonly EVENT_EQUIP_LIST_ITEMS_CHANGED = 'equiplistselectionchanged';
  static readonly EVENT_SELECTED_LIST_CHANGED = 'selectedlistchanged';
  static readonly EVENT_SELECTED_LIST_ITEMS_CHANGED = 'selectedlistitemschanged';
  static readonly EVENT_ASSETMODEL_CHANGED = 'assetmodelchanged';
  static readonly PINPANE_SELECTED_LIST = 'pinPaneSelectedList';
  static readonly PINPANE_SELECTED_LIST_ITEMS = 'pinPaneSelectedListItems';

  // Topics between pages of the same origin; each message is { time } in ms, so that no two look alike
  static readonly BROWSER_TOPIC_LOGOUT = 'browser.logout';
  static readonly BROWSER_TOPIC_SESSION_EXPIRED = 'browser.sessionExpired';
  static readonly BROWSER_TOPIC_SESSION_CHANGED = 'browser.sessionChanged';

  // Events that the operator station raises on the document; their detail carries the destination URL, if any
  static readonly EVENT_NVQ_BEFORE_NAVIGATE = 'OnNvqBeforeNavigate';
  static readonly EVENT_NVQ_TRANSITION_COMPLETE = 'OnNvqTransitionComplete';
  static readonly EVENT_NVQ_SWITCH_ASSET = 'OnNvqSwitchAsset';
  static readonly EVENT_NVQ_DISPLAY_LINKS_LOADED = 'OnNvqDisplayLinksLoaded';
  static readonly EVENT_NVQ_OPERATOR_CHANGED = 'OnNvqOperatorChanged';

  // URL parameters and path segments
  /** Key of a saved display state in the station's application dictionary. */
  static readonly URL_PARAM_STORAGE_KEY = 'kyvhistoryentryid';
  static readonly URL_PARAM_POINT = 'kyvpoint';
  static readonly URL_PARAM_EQUIP_POINT = 'kyvequippoint';
  static readonly URL_PARAM_VIEW = 'view';
  /** Where the display is shown. */
  static readonly URL_PARAM_DEST = 'dest';
  /** Where a display links page was opened from. */
  static readonly URL_PARAM_SOURCE = 'touch-source';
  /** "1" when the station forbids the transition. */
  static readonly URL_PARAM_TRANISTIONDISSALLOWED = 'transition-dissallowed';
  /** Precedes the encoded point name. */
  static readonly URL_SEGMENT_POINT = 'point';
  static readonly DEST_TOUCHPANEL = 'touchpanel';
  /** Where the cookie notice's privacy statement is found; the page names it in a `<link rel="privacy-policy">`. */
  static URL_PRIVACY_STATEMENT = '';

  // Saved state; keys of the station's dictionaries
  /** The stateType of a saved display state. */
  static readonly EQUIPMENT_STATE = 'EquipmentState';
  static readonly PINPANE_DICTIONARY_VISIBLE = 'pinPaneVisibleState';
  static readonly PINPANE_DICTIONARY_SPLITTER_WIDTH = 'pinPaneSplitterWidthState';
  static readonly DISPLAY_LINKS_FAVOURITES_DEFAULT_KEY = 'displaylinksfavourites';

  // Tables
  static readonly TABLE_SORT_ASCENDING = 'ascending';
  static readonly TABLE_SORT_DESCENDING = 'descending';
  /** Rows follow the server. */
  static readonly TABLE_LOCK_STATE_UNLOCKED = 1;
  /** Rows are held. */
  static readonly TABLE_LOCK_STATE_LOCKED = 2;
  static readonly TABLE_COLUMN_NAME_ALARM = '#_AlarmIcon_#';
  static readonly TABLE_COLUMN_NAME_NAME = 'Name';
  static readonly TABLE_COLUMN_NAME_ASSET = 'Asset';

  // Where a navigation came from
  static readonly NAV_CONTEXT_TABULAR_SUMMARY = 'NavigationFrom_TabularSummary';
  static readonly NAV_CONTEXT_PARAMETER_TABLE = 'NavigationFrom_ParameterTable';
  static readonly NAV_CONTEXT_NAVIGATION_LIST = 'NavigationFrom_NavigationList';
  static readonly NAV_CONTEXT_BANNER = 'NavigationFrom_BannerTable';
  static readonly NAV_CONTEXT_HOME_LINK = 'NavigationFrom_HomeLink';
  static readonly NAV_CONTEXT_BROWSER = 'NavigationFrom_Browser';

  // Page parts, trend ranges and shapes
  static readonly VISUALIZATION_BANNER = 'banner';
  static readonly VISUALIZATION_CARD = 'card';
  static readonly VISUALIZATION_MENU = 'menu';
  static readonly VISUALIZATION_TABLE = 'tabular';
  static readonly VISUALIZATION_RELATIONS_TABLE = 'relationshipstable';
  static readonly VISUALIZATION_FRAME = 'frame';
  static readonly VISUALIZATION_TREND = 'trend';
  static readonly PAGE_PART_FILTER_ALL = '$ALL';
  static readonly TREND_RANGE_MODE_SINGLE = 'single';
  /** Compared without regard to case. */
  static readonly TREND_RANGE_MODE_INDIVIDUAL = 'individual';
  static readonly SHAPE_ALARM_ICON = 'alarmicon';

  // CSS classes
  static readonly CLASS_SORT_ASCENDING = 'sortIcon-up';
  static readonly CLASS_SORT_DESCENDING = 'sortIcon-down';
  static readonly CLASS_PLACEHOLDER = 'placeholder';
  /** Followed by the view name in lower case. */
  static readonly CLASS_VIEW_PREFIX = 'view--';
  static readonly STYLE_READWRITE = 'readwrite';

  // Display link groups
  static readonly DISPLAY_LINKS_DEFINED = 'defined';
  static readonly DISPLAY_LINKS_FAVOURITES = 'favourites';
  static readonly DISPLAY_LINKS_SYSTEM = 'system';

  // Station dialogs and callouts
  static readonly LOCATION_DIALOG_SHOW_ONLY_ASSETS = 3;
  /** Id of the parameter with the chosen asset's tag name. */
  static readonly USER_OBJECT_NOTIFY_ID_ASSET_NAME = 6318;
  static readonly USER_OBJECT_NOTIFY_ID_FULL_ASSET_NAME = 6321;
  static readonly CALLOUT_TYPE_PROMPT_OKCANCEL = 0;
  static readonly CALLOUT_TYPE_PROMPT_YESNO = 1;
  static readonly CALLOUT_TYPE_ERROR = 2;
  static readonly CALLOUT_TYPE_INFO = 3;
  static readonly CALLOUT_CONFIRMATION_YES = 'Y';
  static readonly CALLOUT_CONFIRMATION_NO = 'N';

  // Modes of the pin pane's list dialog
  static readonly NEW_MODE = 0;
  static readonly EDIT_MODE = 1;

  // Error states of point data, as the point data service numbers them; a write reports one as its status
  static readonly ERROR_STATE_VALID_STATE = 0;
  static readonly ERROR_STATE_UNKNOWN_ERROR = 1;
  static readonly ERROR_STATE_INVALID_POINT_NAME = 2;
  static readonly ERROR_STATE_INVALID_PARAM_NAME = 3;
  static readonly ERROR_STATE_ACCESS_DENIED = 4;
  static readonly ERROR_STATE_RANGE_ERROR = 5;
  static readonly ERROR_STATE_CONFIG_ERROR = 6;
  static readonly ERROR_STATE_READ_ONLY = 7;
  static readonly ERROR_STATE_CONTROL_INHIBITED = 8;
  static readonly ERROR_STATE_HARDWARE_UNAVAILABLE = 9;
  static readonly ERROR_STATE_CONTROL_CONFIRM_REQUIRED = 10;
  static readonly ERROR_STATE_DATA_NOT_CONVERTIBLE = 11;

  // Notification list errors, keyboards of the mobile host, value types
  static readonly ERROR_TYPE_NOTIFLIST_FAILEDTOCONNECT = 'failedtoconnect';
  static readonly ERROR_TYPE_NOTIFLIST_DISCONNECT = 'disconnect';
  static readonly KEYBOARD_TYPE_DEFAULT = 0;
  static readonly KEYBOARD_TYPE_NUMERIC = 1;
  static readonly VALUE_TYPE_INT2 = 'int2';

  // Times
  static readonly MILLSEC_IN_SEC = 1000;
  static readonly MILLSEC_IN_MIN = 60 * Constants.MILLSEC_IN_SEC;
  static readonly MILLSEC_IN_HOUR = 60 * Constants.MILLSEC_IN_MIN;
  static readonly MILLSEC_IN_DAY = 24 * Constants.MILLSEC_IN_HOUR;
  /** How long before the session expires the operator is warned, in ms. */
  static readonly SESSION_TIMEOUT_WARNING = 2 * Constants.MILLSEC_IN_MIN;
  /** How long after the expected expiry the server is asked again, in ms. */
  static readonly SESSION_TIMEOUT_CHECK_DELAY = 2000;
  /** Lifetime of the cookie notice's acknowledgement: 90 days in seconds. */
  static readonly COOKIE_ACCEPTANCE_AGE = (90 * Constants.MILLSEC_IN_DAY) / Constants.MILLSEC_IN_SEC;

  // Date and time display
  static readonly DATE_TIME_DATE_SELECTION_CELL_TYPE_HEADER = 'header';
  static readonly DATE_TIME_DATE_SELECTION_CELL_TYPE_PLACEHOLDER = 'placeholder';
  static readonly DATE_TIME_DATE_SELECTION_CELL_TYPE_DATE = 'date';
  static readonly DATE_TIME_SHORT_DATE_FORMAT = 'll';
  static readonly DATE_TIME_SHORT_TIME_FORMAT = 'LT';
  static readonly DATE_TIME_SHORT_DAY_FORMAT = 'dd';
  static readonly DATE_TIME_LONG_DATE_OF_MONTH_FORMAT = 'D';
  static readonly DATE_TIME_LONG_MONTH_YEAR_FORMAT = 'MMMM YYYY';

  // Macros of task requests
  static readonly TASK_REQUEST_POINT_MACRO = '%POINT%';
  static readonly TASK_REQUEST_PARAM_MACRO = '%PARAM%';

  // Colour themes of the station, and the names of the resource folders
  static readonly COLOR_THEME_CLASSIC = 0;
  static readonly COLOR_THEME_DARK = 1;
  static readonly COLOR_THEME_LIGHT = 2;
  static readonly COLOR_THEME_NAME_DARK = 'dark';
  /** Every theme but the dark one. */
  static readonly COLOR_THEME_NAME_LIGHT = 'light';
}
