import type { Constants } from '#pelori/page/Constants.ts';

/** Where commands are published: the server names some of its own. */
export type CommandTopic =
  `${typeof Constants.TOPIC_PREFIX_COMMAND}${string}` | typeof Constants.TOPIC_FILTER_SHORTCUT;

/** What happens when the operator activates something: published as a message on the topic that `action` names. */
export class CommandBase {
  /** A command without a topic does nothing. */
  action: CommandTopic | null = null;
  parameters: Record<string, unknown> | null = {};
  enabled = true;

  reset(): void {
    this.action = null;
    this.parameters = null;
  }
}
