import ko from 'knockout';
import type { CellViewModel } from './CellViewModel.ts';
import { TemplateViewModelBase } from './TemplateViewModelBase.ts';

/** Stands in for an element that the host can't show. */
export class UnsupportedElementViewModel extends TemplateViewModelBase implements CellViewModel {
  override VIEW_TEMPLATE_NAME = 'kyvUnsupportedElementTemplate';

  onDataUpdate(): void {}

  units(): null {
    return null;
  }

  hide(): void {}

  primaryParameter(): null {
    return null;
  }

  isConfigured(): boolean {
    return false;
  }
}

/** Stands in for an element of unknown type, or one that has failed. */
export class InvalidElementViewModel extends UnsupportedElementViewModel {
  override VIEW_TEMPLATE_NAME = 'kyvInvalidElementTemplate';
  readonly message: ko.Observable<string>;
  readonly metaData = null;

  constructor(message: string) {
    super();
    this.message = ko.observable(message);
  }

  /** Nobody has chosen to leave this element out: its place must not go to the next value. */
  override isConfigured(): boolean {
    return true;
  }
}
