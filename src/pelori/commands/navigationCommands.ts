import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { CommandBase, type CommandTopic } from './CommandBase.ts';
import type { NavigationContext } from './NavigationContext.ts';

interface ParameterContext {
  point: string;
  view: string | undefined;
  param: string | undefined;
  metaData: { label?: string; units?: string } | null | undefined;
}

/** Shows one parameter of a point in a view of its own. */
export class NavigateToParameterViewCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
  context: ParameterContext | undefined;
  parentContext?: NavigationContext;

  initialise(
    point: string,
    parameter: ParameterContext['param'],
    metaData: ParameterContext['metaData'],
    view: ParameterContext['view'],
    parentContext?: NavigationContext | null,
  ): void {
    this.context = { point, view, param: parameter, metaData };
    if (parentContext) this.parentContext = parentContext;
  }
}

/** Shows the trends of a point. */
export class NavigateToEquipmentTrendCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
  context: { point: string; view: string } | undefined;
  parentContext?: NavigationContext;

  initialise(point: string, parentContext?: NavigationContext | null): void {
    this.context = { point, view: 'trend' };
    if (parentContext) this.parentContext = parentContext;
  }
}

/** Leaves the page for the one that ends the login session. */
export class NavigateToLogoutUrlCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL;
  readonly url = EquipmentAppOptions.logoutUrl;
}
