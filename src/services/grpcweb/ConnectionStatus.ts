export const ConnectionStatus = { waiting: 0, connected: 1, disconnected: 2, restartRequired: 3 } as const;
export type ConnectionStatus = (typeof ConnectionStatus)[keyof typeof ConnectionStatus];
