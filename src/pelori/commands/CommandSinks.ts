import { NavigateExternal } from './NavigateExternal.ts';

/** The receivers of commands that need nothing of a page but its bus. */
export class CommandSinks {
  private static sinks: { initialise(): void; uninitialise(): void }[] = [];

  static initialise(): void {
    CommandSinks.sinks = [NavigateExternal];
    for (const sink of CommandSinks.sinks) sink.initialise();
  }

  static uninitialise(): void {
    for (const sink of CommandSinks.sinks) sink.uninitialise();
  }
}
