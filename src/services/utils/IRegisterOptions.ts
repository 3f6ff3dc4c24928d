/** The login session, as the web server describes it; the tokens are for the server alone. */
export interface ISessionInfo {
  dataSessionId: string;
  accessToken: string;
  idToken: string;
}

export interface IRegisterOptions {
  /** Where the server's services begin. */
  url: string;
  sessionInfo: ISessionInfo;
}

/** Names what a library object needs from its host to register. */
export const CorvaneServicesRequirements = { url: 'url', sessionInfo: 'sessioninfo' } as const;
export type CorvaneServicesRequirements =
  (typeof CorvaneServicesRequirements)[keyof typeof CorvaneServicesRequirements];
