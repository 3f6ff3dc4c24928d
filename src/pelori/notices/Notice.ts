import type { Observable } from 'knockout';
import type { Constants } from '#pelori/page/Constants.ts';

export type NoticeType = 'critical' | 'important' | 'information' | 'success';

/** Something the operator can do about a notice: open an address or run a handler. */
export interface NoticeAction {
  name: string;
  title: string;
  url?: string;
  handler?: () => void;
}

/**
 * A page-wide notice. Whoever has news for the operator publishes one on `TOPIC_SHOW_NOTIFICATION` and withdraws it on
 * `TOPIC_HIDE_NOTIFICATION`, with the same or another notice of its kind or with its source id.
 */
export interface Notice {
  /** Names the kind of notice; one of each kind is shown at a time. */
  readonly sourceId: string;
  readonly title: string;
  readonly description: string | Observable<string>;
  readonly type: NoticeType;
  readonly isClosable: boolean;
  /** Takes the place of an earlier one of its kind, which would stay otherwise. */
  readonly replacesEarlier?: boolean;
  readonly actions: readonly NoticeAction[];
  /** Runs when the operator closes the notice. */
  readonly onClose: (() => void) | null;
  /** Ends what keeps the description current. The zone calls it when the notice goes or isn't shown at all. */
  dispose?(): void;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_SHOW_NOTIFICATION]: Notice;
    /** The notice, or its source id. */
    [Constants.TOPIC_HIDE_NOTIFICATION]: Notice | string;
  }
}
