import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { attempt, logFault } from '#pelori/page/logFault.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { CellViewModel } from './CellViewModel.ts';
import { ShapeRegistry } from './ShapeRegistry.ts';
import { InvalidElementViewModel, UnsupportedElementViewModel } from './UnsupportedElementViewModel.ts';
import { ViewModelSelector } from './ViewModelSelector.ts';

/** Told whether every shape could be loaded; without an argument when nothing had to be. */
type OnReady = ((isLoaded?: boolean) => void) | null;

/** Creates the view models of elements, whose shapes have to be loaded first. */
export class CellViewModelSelector extends ViewModelSelector {
  /** Always answers, at once when every shape is there. */
  static ensureViewModelsAvailable(
    columnDefinitions: readonly { elementType?: string | null }[],
    onReady?: OnReady,
  ): void {
    CellViewModelSelector.ensureElementTypesAvailable(
      columnDefinitions.map(({ elementType }) => elementType),
      onReady,
    );
  }

  static ensureElementTypesAvailable(
    elementTypes: readonly (string | null | undefined)[],
    onReady?: OnReady,
  ): void {
    const missing = elementTypes.filter(
      (type): type is string => !!type && !ShapeRegistry.isShapeRegistered(type),
    );
    if (missing.length > 0) ShapeRegistry.loadShapes(missing, onReady);
    else onReady?.();
  }

  /**
   * A placeholder for a type that is unknown, that fails or that the host can't show.
   * @param kept an element of this type that goes on with other data
   */
  static override createViewModel(
    strType: string,
    initialData?: unknown,
    kept?: CellViewModel,
  ): CellViewModel {
    if (EquipmentAppOptions.unsupportedShapes.includes(strType)) return new UnsupportedElementViewModel();
    const place = `CellViewModelSelector::createViewModel | ${strType}`;
    let viewModel = kept instanceof UnsupportedElementViewModel ? null : kept;
    try {
      viewModel ??= ViewModelSelector.createViewModel(strType) as typeof viewModel;
      viewModel?.initialise(initialData);
      if (viewModel) return viewModel;
    } catch (error) {
      logFault(error, place);
      attempt(place, () => viewModel?.dispose?.());
    }
    return new InvalidElementViewModel(StringTable.translateString('unknownshape'));
  }
}
