import ko from 'knockout';

/** What a page is bound to. */
export class RootViewModel {
  /** The server's data are out of reach. */
  readonly isInDegradedMode = ko.observable(false);
  /** Covers the page meanwhile. */
  readonly consoleDegradedErrorMsg: string | null = null;
}
