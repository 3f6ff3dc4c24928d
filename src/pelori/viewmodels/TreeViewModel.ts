import ko from 'knockout';
import { Constants } from '#pelori/Constants.ts';

/** The header's asset drop-down. */
export class TreeViewModel {
  readonly assetName = ko.observable<string>(Constants.LABEL_ALL_ASSETS);
  readonly visible = ko.observable(true);
  /** Whether it opens the tree. */
  readonly enabled = ko.observable(true);
}
