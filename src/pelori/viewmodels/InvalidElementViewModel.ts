import ko from 'knockout';
import type { CellViewModel } from './CellViewModel.ts';
import { TemplateViewModelBase } from './TemplateViewModelBase.ts';

/** Stands in for an element of unknown type. */
export class InvalidElementViewModel extends TemplateViewModelBase implements CellViewModel {
  override VIEW_TEMPLATE_NAME = 'kyvInvalidElementTemplate';
  readonly message: ko.Observable<string>;
  readonly metaData = null;

  constructor(message: string) {
    super();
    this.message = ko.observable(message);
  }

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
