import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { CommandBase, type CommandTopic } from './CommandBase.ts';

export class NavigateToLogoutUrlCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL;
  readonly url = EquipmentAppOptions.logoutUrl;
}
