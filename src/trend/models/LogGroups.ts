/** The group under which all trend code logs. */
export const LogGroups = { Trend: 'Trend' } as const;
