import ko from 'knockout';
import { UnsupportedElementViewModel } from './UnsupportedElementViewModel.ts';

/** Stands in for an element of unknown type. */
export class InvalidElementViewModel extends UnsupportedElementViewModel {
  override VIEW_TEMPLATE_NAME = 'kyvInvalidElementTemplate';
  readonly message: ko.Observable<string>;
  readonly metaData = null;

  constructor(message: string) {
    super();
    this.message = ko.observable(message);
  }
}
