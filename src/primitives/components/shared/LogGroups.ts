/** The groups that elements log under. */
export const LogGroups = { binding: 'Binding', view: 'View' } as const;
