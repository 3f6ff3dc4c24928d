import ko, { type MaybeSubscribable } from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { bus } from '#pelori/page/Bus.ts';
import type { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { toJson } from '#pelori/page/PostboxMessages.ts';
import type { CommandBase } from './CommandBase.ts';
import type { CommandConfig } from './CommandConfig.ts';
import type { FilterShortcutCommand } from './FilterShortcutCommand.ts';

export type InvokedCommand = Pick<CommandBase, 'action'> & {
  enabled?: boolean;
  securityLevel?: MaybeSubscribable<number | null | undefined>;
};

/** Payload on the command's topic. */
export interface InvokeCommandMessage<Command = InvokedCommand> {
  command: Command;
  /** Values that the receiver may put into the command, by name. */
  bindingParameters?: Record<string, MaybeSubscribable<unknown>>;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    /** The server names commands of its own. */
    [command: `${typeof Constants.TOPIC_PREFIX_COMMAND}${string}`]: object | undefined;
    [Constants.TOPIC_COMMAND_NAVIGATEINTERNAL]: InvokeCommandMessage<CommandConfig>;
    [Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL]: InvokeCommandMessage<{ url?: unknown }>;
    [Constants.TOPIC_FILTER_SHORTCUT]: InvokeCommandMessage<
      Partial<Pick<FilterShortcutCommand, 'name' | 'isReset' | 'sort' | 'direction' | 'ownerName'>>
    >;
  }
}

/** Publishes a command that the operator may invoke; true means that nothing was published. */
export function publishCommand({
  command,
  parameters,
}: {
  command: InvokedCommand | null | undefined;
  parameters?: InvokeCommandMessage['bindingParameters'];
}): boolean {
  if (!command?.action) {
    log.warn`InvokeCommand::publishCommand | Command has no action | ${() => toJson(command)}`;
    return true;
  }
  if (!command.enabled) {
    log.debug`InvokeCommand::publishCommand | Command is disabled | ${() => toJson(command)}`;
    return true;
  }
  if (!mayInvoke(command)) return true;
  bus.publish(command.action, { command, bindingParameters: parameters } satisfies InvokeCommandMessage);
  return false;
}

/** Whether the operator's level suffices for a command; one that names no level is for everybody. */
export function mayInvoke({ securityLevel }: Pick<InvokedCommand, 'securityLevel'>): boolean {
  // A station that is starting up may not know its operator yet.
  const operatorLevel: number | null = askStation(
    'SecurityLevel',
    (station) => station.operatorSecurityLevel(),
    0,
  );
  const requiredLevel = ko.unwrap(securityLevel) ?? 0;
  if (operatorLevel != null && requiredLevel <= operatorLevel) return true;
  log.info`InvokeCommand::publishCommand | Operator level ${operatorLevel} has insufficient privileges. Requires level ${requiredLevel}`;
  return false;
}
