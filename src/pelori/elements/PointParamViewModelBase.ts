import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { CellViewModel } from './CellViewModel.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { TemplateViewModelBase } from './TemplateViewModelBase.ts';

/** An element that shows one parameter of a point, or several. */
export abstract class PointParamViewModelBase extends TemplateViewModelBase implements CellViewModel {
  /** What the column tells about the element. */
  abstract readonly metaData: { readonly units: ko.Observable<string | null> };

  private unitsText?: ko.PureComputed<string | null>;
  private visibility?: ko.PureComputed<boolean>;

  constructor() {
    super();
    // Templates and data sources call these on their own.
    Object.assign(this, {
      initialise: this.initialise.bind(this),
      onDataUpdate: this.onDataUpdate.bind(this),
      reset: this.reset.bind(this),
      hide: this.hide.bind(this),
      primaryParameter: this.primaryParameter.bind(this),
      isConfigured: this.isConfigured.bind(this),
    });
  }

  /** The value's own units, else the column's. */
  get units(): ko.PureComputed<string | null> {
    this.unitsText ??= ko.pureComputed(() => this.valueUnits() || this.metaData.units());
    return this.unitsText;
  }

  /** False while there is no data for the operator. */
  get isVisible(): ko.PureComputed<boolean> {
    this.visibility ??= ko.pureComputed(() => this.hasData());
    return this.visibility;
  }

  abstract override initialise(data?: object | null): void;
  abstract onDataUpdate(
    cell: object | null | undefined,
    parentContext?: NavigationContext | null,
    isDataComplete?: boolean,
  ): void;
  abstract reset(): void;
  abstract hide(): void;
  abstract primaryParameter(): PointParamViewModel | null;
  abstract isConfigured(): boolean;
  protected abstract valueUnits(): string | null | undefined;
  protected abstract hasData(): boolean;

  dispose(): void {}
}
