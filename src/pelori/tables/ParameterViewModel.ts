import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';

/** One line of a parameter list. It shows no value until the next update. */
export class ParameterViewModel {
  readonly paramValue: CellViewModel;

  /** @param keptValue the element of the line that stood here before, when it is of the same type */
  constructor(
    readonly paramName: ColumnDefinition,
    keptValue?: CellViewModel,
  ) {
    this.paramValue = keptValue ?? CellViewModelSelector.createViewModel(paramName.elementType, paramName);
    // A kept element still has the label and units of another parameter.
    keptValue?.initialise(paramName);
    this.paramValue.hide();
  }
}
