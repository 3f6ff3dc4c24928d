import type { NavigationRecord } from './PostboxMessages.ts';

/** What a navigation asks for; the server may add members of its own. */
export type InputContext = NavigationRecord['context'];

/** The view that is shown, as the server names it. */
export interface ViewContext {
  pointName?: string | null;
  /** In lower case. */
  pointType?: string | null;
  pointLabel?: string | null;
  viewName?: string | null;
  viewLabel?: string | null;
  /** Heads the sections about related equipment. */
  relatedLabel?: string | null;
  /** "summary" for an equipment's overview. */
  visualization?: string | null;
  /** What the navigation asked for; a view that a host shows by itself has none. */
  inputContext?: InputContext;
  /** Number of layout columns. */
  columns?: number | string | null;
  /** "mixed", "dashboard" or the server's own name. */
  layout?: string | null;
}
