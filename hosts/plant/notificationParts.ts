/** A list of everything that waits, one of what is known, one of what is out of sight: each notification is in one of them. */
export const TABS = [
  { name: 'new', label: 'New', filterDef: "status = 'new'", default: 'true' },
  { name: 'known', label: 'Acknowledged', filterDef: "status = 'known'" },
  { name: 'shelved', label: 'Shelved', filterDef: "status = 'shelved'", color: '#6b7f92' },
].map((tab) => ({ color: '', default: '', ...tab }));

const PART = {
  type: 'notificationList',
  expanded: true,
  initialPageSize: 10,
  defaultSortDisplayElementBinding: 'time',
  defaultSortDirection: 'descending',
  columnDefinition: [
    { name: 'time', label: 'Time', sortable: true },
    { name: 'priority', label: 'Priority', sortable: true },
    { name: 'alarmlimit', label: 'Limit' },
    ...['description', 'source', 'conditionname', 'action', 'value', 'units', 'primaryequipment'].map(
      (name) => ({ name }),
    ),
    { name: 'locationtagname' },
  ],
};

/** The alarms of an equipment, or of all equipment of an asset. */
export const ALARMS_PART = {
  ...PART,
  label: 'Alarms',
  notificationType: 'alarms',
  listItemTemplate: 'app-alarm-item-card',
  filterScope: 'equipment',
  configuredFilters: TABS,
};

/** What concerns the plant as a whole. */
export const PLANT_PARTS = [
  {
    ...PART,
    label: 'System alarms',
    notificationType: 'systemalarms',
    listItemTemplate: 'systemalarm-item-card',
    filterScope: 'system',
    configuredFilters: TABS,
  },
  {
    ...PART,
    label: 'Recommendations',
    notificationType: 'recommendations',
    listItemTemplate: 'recommendation-item-card',
    filterScope: 'system',
    configuredFilters: TABS,
  },
  {
    ...PART,
    label: 'Events',
    expanded: false,
    notificationType: 'localevents',
    listItemTemplate: 'app-alarm-event-item-card',
    filterScope: 'system',
  },
];
