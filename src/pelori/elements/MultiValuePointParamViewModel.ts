import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { MultiPointParamViewModel } from './MultiPointParamViewModel.ts';
import type { CellData, PointParamViewModel } from './PointParamViewModel.ts';

/** An element with a number of like values, "value1" and so on, of which a cell may use any. */
export class MultiValuePointParamViewModel extends MultiPointParamViewModel {
  readonly allComponentNames: readonly string[];
  readonly valueComponentNames: readonly string[];
  /** The values in use, in their order. */
  readonly params = ko.observableArray<PointParamViewModel>();
  private readonly values: readonly PointParamViewModel[];

  constructor(nValueComponents: number, subComponentNames: readonly string[] | null = null) {
    const valueNames = Array.from({ length: nValueComponents }, (_, index) => `value${index + 1}`);
    const names = [...(subComponentNames ?? []), ...valueNames];
    super(names);
    this.valueComponentNames = valueNames;
    this.allComponentNames = names;
    this.values = valueNames.map((name) => this.subParameters.get(name) as PointParamViewModel);
  }

  override onDataUpdate(
    cells: Readonly<Record<string, CellData>> | null | undefined,
    parentContext?: NavigationContext | null,
    isDataComplete?: boolean,
  ): void {
    super.onDataUpdate(cells, parentContext, isDataComplete);
    this.updateParams();
  }

  override reset(): void {
    super.reset();
    this.updateParams();
  }

  override hide(): void {
    super.hide();
    this.updateParams();
  }

  updateParams(): void {
    const shown = this.params.peek();
    let position = 0;
    const isCurrent = this.values.every((value) => !value.isConfigured() || value === shown[position++]);
    if (!isCurrent || position < shown.length)
      this.params(this.values.filter((value) => value.isConfigured()));
  }
}
