import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { CommandBase } from './CommandBase.ts';

export class NavigateToLogoutUrlCommand extends CommandBase {
  override action: string | null = Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL;
  readonly url = EquipmentAppOptions.logoutUrl;
}
