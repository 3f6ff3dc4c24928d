/*
 * Holds one link as observables for the page to bind to. onDataUpdate takes a server record, turns
 * its loosely typed fields into strings and a boolean, and hands the command on together with its
 * navigation context. copyTo carries the same state to another link, and reset empties it.
 */
import ko from 'knockout';
import { CommandConfig, type CommandData } from '#pelori/commands/CommandConfig.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** A link as the server describes it. */
export interface LinkRecord {
  content?: { label?: unknown; description?: unknown } | null;
  isCurrent?: unknown;
  command?: CommandData | null;
}

export class LinkViewModel {
  readonly label = ko.observable('');
  /** The tooltip. */
  readonly description = ko.observable('');
  /** The link leads to what is shown already. */
  readonly isCurrent = ko.observable(false);
  readonly command = new CommandConfig();

  onDataUpdate(updateData?: LinkRecord | null, parentContext: NavigationContext | null = null): void {
    // Without a record the link keeps what it shows; only reset empties it.
    if (!updateData) return;
    this.label(ConvUtil.toString(updateData.content?.label));
    this.description(ConvUtil.toString(updateData.content?.description));
    this.isCurrent(ConvUtil.toBool(updateData.isCurrent));
    this.command.onDataUpdate(updateData.command, parentContext);
  }

  reset(): void {
    this.label('');
    this.description('');
    this.isCurrent(false);
    this.command.reset();
  }

  /**
   * Anything but a LinkViewModel is ignored. The values are peeked, so a computed that calls this
   * does not come to depend on this link.
   */
  copyTo(destLinkViewModel: unknown): void {
    if (!(destLinkViewModel instanceof LinkViewModel)) return;
    destLinkViewModel.label(this.label.peek());
    destLinkViewModel.description(this.description.peek());
    destLinkViewModel.isCurrent(this.isCurrent.peek());
    this.command.copyTo(destLinkViewModel.command);
  }
}
