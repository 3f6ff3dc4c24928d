export const PageState = {
  /** Another page is on its way; the one on show is the old one. */
  Asked: 0,
  Live: 1,
  /** The server refuses, is silent or has ended the subscription. */
  Lost: 2,
} as const;
export type PageState = (typeof PageState)[keyof typeof PageState];
