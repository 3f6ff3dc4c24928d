import type { Observable } from 'knockout';
import { Constants } from '#pelori/page/Constants.ts';
import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import { CommandBase } from './CommandBase.ts';
import type { NavigationContext } from './NavigationContext.ts';

/** A command as the server describes it. */
export interface CommandData {
  /** Without the prefix of its topic, for example "NavigateInternal". */
  action?: string | null;
  context?: NavigationRecord['context'] | null;
  options?: object | null;
  url?: string | null;
  /** What a "Custom" command does, for example "WriteValue". */
  customAction?: string | null;
  value?: unknown;
}

/** A command of a cell or a link, kept up to date by the server. */
export class CommandConfig extends CommandBase {
  declare parameters: Record<string, unknown>;
  /** Where the command leads. */
  context: NavigationRecord['context'] | null = null;
  /** The server's own options for the navigation. */
  options: object | null = null;
  /** An address or a station display; "{%point%}" stands for the parameter `point` of whoever invokes it. */
  url: string | null = null;
  parentContext: NavigationContext | null = null;
  /** A saved view state to restore on arrival. */
  state: object | null = null;
  /** The level that the operator needs; null for any. */
  securityLevel: number | Observable<number> | null = null;

  /** The parameters stay, and so does `enabled`. */
  override reset(): void {
    this.action = this.context = this.options = this.url = null;
    this.parentContext = this.state = this.securityLevel = null;
  }

  /** Data without an action change only where the command comes from. */
  onDataUpdate(
    data: CommandData | null | undefined,
    parentContext: NavigationContext | null = null,
    securityLevel: CommandConfig['securityLevel'] = null,
  ): void {
    this.parentContext = parentContext;
    if (!data?.action) return;
    this.action = `${Constants.TOPIC_PREFIX_COMMAND}${data.action}`;
    this.context = data.context ?? null;
    this.options = data.options ?? null;
    this.url = data.url ?? null;
    this.securityLevel = securityLevel;
    if (data.customAction != null) this.parameters.customAction = data.customAction;
    if (data.value != null) this.parameters.value = data.value;
  }

  /** The copy shares the parameters. */
  copyTo(destCommand: CommandBase): void {
    if (destCommand instanceof CommandConfig) Object.assign(destCommand, this);
  }
}
