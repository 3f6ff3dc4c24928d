/** Fields that the cards show; the list's columns must name them. */
export const FieldName = {
  Time: 'time',
  Description: 'description',
  Source: 'source',
  PrimaryEquipment: 'primaryequipment',
  LocationTagName: 'locationtagname',
  ConditionName: 'conditionname',
  Value: 'value',
  AlarmLimit: 'alarmlimit',
  Units: 'units',
  GDAConnectionName: 'gdaconnectionname',
  Action: 'action',
  Priority: 'priority',
} as const;

/** Point values that a recommendation shows. */
export const PointDataName = {
  AdvicesText: 'advicestext',
  AdvicesRank: 'advicesrank',
  AlarmCount: 'alarmcount',
  WarningCount: 'warningcount',
  AdvicesUrl: 'advicesurl',
} as const;

export const NotificationType = {
  Alarms: 'alarms',
  SystemAlarms: 'systemalarms',
  Alerts: 'alerts',
  Messages: 'messages',
  AllAlarms: 'allalarms',
  Recommendations: 'recommendations',
  LocalEvents: 'localevents',
  GlobalEvents: 'globalevents',
} as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** The host gives the long words, the server takes the short ones. */
export const SortDirection = {
  Ascending: 'ascending',
  Descending: 'descending',
  Asc: 'ASC',
  Desc: 'DESC',
} as const;

/** The element's attributes, in the order in which the host sets them. */
export const Attribute = {
  Itemoffset: 'itemoffset',
  NotificationType: 'notificationtype',
  BaseFilter: 'basefilter',
  ListItemTemplate: 'listitemtemplate',
  ViewSize: 'viewsize',
  Sort: 'sort',
  SortDirection: 'sortdirection',
  Columns: 'columns',
  PointData: 'pointdata',
  Filters: 'filters',
  EquipmentFilters: 'equipmentfilters',
  EntityFilters: 'entityfilters',
  FilterScope: 'filterscope',
} as const;
export type Attribute = (typeof Attribute)[keyof typeof Attribute];

export const Events = {
  ChangeEvent: 'notificationlistchange',
  EquipmentNavigationEvent: 'notificationlistequipnavigate',
  ErrorEvent: 'notificationlisterror',
} as const;

export const ErrorType = {
  /** A subscription was asked for and nothing answered. */
  FailedToConnectError: 'failedtoconnect',
  /** Any other failure. */
  DisconnectError: 'disconnect',
} as const;
export type ErrorType = (typeof ErrorType)[keyof typeof ErrorType];

/** Filter tabs of these names give the buttons of the recommendations their colours. */
export const RecommendationState = {
  Identified: 'identified',
  Shelved: 'shelved',
  Progress: 'progress',
} as const;

/** Units of a recommendation's counts, in the plural. */
export const RecommendationCountType = { Alarms: 'alarms', Warnings: 'warnings' } as const;

/** The kinds of card, and the names of their templates. */
export const ListItemTemplateType = {
  Recommendation: 'recommendation-item-card',
  SystemAlarm: 'systemalarm-item-card',
  AppAlarm: 'app-alarm-item-card',
  AppAlarmEvent: 'app-alarm-event-item-card',
} as const;

export const FilterScope = { System: 'system', Equipment: 'equipment', Asset: 'asset' } as const;
export type FilterScope = (typeof FilterScope)[keyof typeof FilterScope];

/** What an alarm event tells of its alarm. */
export const Action = { Ack: 'ACK', Ok: 'OK' } as const;

export const MonthNames = [
  'Jan',
  'Feb',
  'Mar',
  'Apr',
  'May',
  'Jun',
  'Jul',
  'Aug',
  'Sep',
  'Oct',
  'Nov',
  'Dec',
] as const;

/** Between two keep-alives, and until a request counts as unanswered. */
export const KeepAliveIntervalMs = 30_000;

/** Until a request about a subscription that the server keeps counts as unanswered. */
export const RequestAnswerMs = 10_000;

/** Until no page follows the confirmation of a change any more, when one has come before it. */
export const PageAfterConfirmationMs = 2000;

/** Decimals of the numbers on the cards. */
export const DefaultPrecision = 2;

/** Between the connection and the equipment in a point's name. */
export const PointNameSeparator = ':';
