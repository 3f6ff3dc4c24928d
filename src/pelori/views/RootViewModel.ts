import ko from 'knockout';

/** What a page is bound to. */
export class RootViewModel {
  /** The server's data are out of reach. */
  readonly isInDegradedMode = ko.observable(false);
  /** What the operator is told then; null for a page without such a message. */
  readonly consoleDegradedErrorMsg: string | null = null;
}
