import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import type { TemplateViewModel } from './ViewModelSelector.ts';

/** What a cell of a table, a card, a banner or a parameter list shows. */
export interface CellViewModel extends TemplateViewModel {
  /** Id of the template that renders it. */
  readonly VIEW_TEMPLATE_NAME: string;
  /** Called once, before anything else, and again when the element is kept for another column. */
  initialise(initialData: unknown): void;
  /**
   * Takes one cell of a table's update.
   * @param isDataComplete what the cell lacks goes back to its default; otherwise it stays
   */
  onDataUpdate(cellData: unknown, parentContext?: NavigationContext | null, isDataComplete?: boolean): void;
  /** Text to show beside the value. */
  units(): string | null;
  /** Shows nothing until the next update, which must be complete. */
  hide(): void;
  /** Shows nothing until the next value, to which all the rest still belongs. */
  conceal?(): void;
  /** The parameter that stands for the element in commands and links. */
  primaryParameter(): PointParamViewModel | null;
  /** False when there is nothing to show. */
  isConfigured(): boolean;
  dispose?(): void;
  reset?(): void;
}
