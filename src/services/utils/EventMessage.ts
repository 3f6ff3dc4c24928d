export const EventMessage = {
  QV_EVENT_REGISTERED: 'Registered',
  QV_EVENT_READY: 'Ready',
  QV_EVENT_ERROR_UNABLE_TO_REGISTER: 'ErrorRegistering',
  QV_EVENT_ERROR_UNABLE_TO_AUTHENTICATE: 'ErrorAuthenticating',
  QV_EVENT_TOKEN_REFRESH_REQUIRED: 'TokenRefreshRequired',
  QV_EVENT_DISCONNECTED: 'Disconnected',
  QV_EVENT_PAGE_REFRESH_REQUIRED: 'PageRefreshRequired',
  QV_EVENT_ERROR_CREATE_SESSION_TIMEOUT: 'ErrorCreateSessionTimeout',
} as const;
export type EventMessage = (typeof EventMessage)[keyof typeof EventMessage];
