/** What happens when the operator activates something: published as a message on the topic that `action` names. */
export class CommandBase {
  /** A command without a topic does nothing. */
  action: string | null = null;
  parameters: Record<string, unknown> | null = {};
  enabled = true;

  reset(): void {
    this.action = null;
    this.parameters = null;
  }
}
