import { Constants } from '#pelori/page/Constants.ts';
import { CommandBase, type CommandTopic } from './CommandBase.ts';
import type { NavigationContext } from './NavigationContext.ts';

export class NavigateToEquipmentTrendCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
  context: { point: string; view: string } | undefined;
  parentContext?: NavigationContext;

  initialise(point: string, parentContext?: NavigationContext | null): void {
    this.context = { point, view: 'trend' };
    if (parentContext) this.parentContext = parentContext;
  }
}
