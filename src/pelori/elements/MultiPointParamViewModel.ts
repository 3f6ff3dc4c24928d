import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { type CellData, PointParamViewModel } from './PointParamViewModel.ts';
import { PointParamViewModelBase } from './PointParamViewModelBase.ts';
import { definePropertyGroup, number, text } from './PropertyGroup.ts';

type SubParameter = Pick<PointParamViewModel, 'onDataUpdate'>;

const MetaData = definePropertyGroup({
  label: text(''),
  /** Characters. */
  width: number(4),
  units: text<string | null>(''),
  parentName: text('', 'name'),
});

/** Several parameters in one element, each a member under its own name. One of them stands for the element. */
export class MultiPointParamViewModel extends PointParamViewModelBase {
  readonly metaData = new MetaData();
  readonly primaryComponent: string | null;
  readonly subComponentViewModel: new () => SubParameter;
  protected readonly subParameters: ReadonlyMap<string, SubParameter>;

  constructor(
    subcomponentNames: readonly string[] | null = null,
    primaryComponent: string | null = null,
    subComponentViewModel: (new () => SubParameter) | null = null,
  ) {
    super();
    this.subComponentViewModel = subComponentViewModel ?? PointParamViewModel;
    const names = (subcomponentNames ?? []).filter(Boolean);
    this.primaryComponent = primaryComponent || (names[0] ?? null);
    this.subParameters = new Map(names.map((name) => [name, new this.subComponentViewModel()]));
    Object.assign(this, Object.fromEntries(this.subParameters));
  }

  override initialise(data?: object | null): void {
    if (!data) return;
    this.metaData.update(data);
    for (const parameter of this.pointParameters()) parameter.initialise(data);
  }

  /** Takes cells by the names of their parameters; a complete update hides those that it lacks. */
  override onDataUpdate(
    cells: Readonly<Record<string, CellData>> | null | undefined,
    parentContext: NavigationContext | null = null,
    isDataComplete = false,
  ): void {
    if (!cells) return;
    for (const [name, parameter] of this.subParameters) {
      const cell = cells[name];
      if (cell) parameter.onDataUpdate(cell, parentContext, isDataComplete);
      else if (isDataComplete && parameter instanceof PointParamViewModel) {
        parameter.onDataUpdate({}, parentContext, true);
      }
    }
  }

  override reset(): void {
    for (const parameter of this.pointParameters()) parameter.reset();
  }

  override hide(): void {
    for (const parameter of this.pointParameters()) parameter.hide();
  }

  conceal(): void {
    for (const parameter of this.pointParameters()) parameter.conceal();
  }

  override dispose(): void {
    for (const parameter of this.pointParameters()) parameter.dispose();
  }

  override primaryParameter(): PointParamViewModel | null {
    const primary = this.subParameters.get(this.primaryComponent ?? '');
    return (primary as PointParamViewModel | undefined) ?? null;
  }

  override isConfigured(): boolean {
    return this.primaryParameter()?.isConfigured() ?? false;
  }

  protected override valueUnits(): string | null | undefined {
    return this.primaryParameter()?.units();
  }

  protected override hasData(): boolean {
    return this.primaryParameter()?.isVisible() ?? true;
  }

  private pointParameters(): PointParamViewModel[] {
    return [...this.subParameters.values()].filter((parameter) => parameter instanceof PointParamViewModel);
  }
}
