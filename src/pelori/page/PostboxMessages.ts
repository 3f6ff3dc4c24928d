import ko from 'knockout';
import { toLogText } from '#core/logging/LogMessage.ts';
import { bus, type Messages, type Topic } from './Bus.ts';
import { Constants } from './Constants.ts';
import { log } from './log.ts';
import type { ViewContext } from './ViewContext.ts';

declare module './Bus.ts' {
  interface Messages {
    [Constants.TOPIC_FILTER_TYPE_SPECIFIC]: Record<string, TypeSpecificFilter[]>;
    /** The table's id. */
    [Constants.TOPIC_DATA_UPDATE]: string;
    [Constants.TOPIC_ONNAVIGATE]: NavigationRecord;
    [Constants.TOPIC_NAVIGATING]: NavigationRecord['context'] | null;
  }
}

/** A message for one topic of the page's bus. */
export class PostboxMessage<Name extends Topic> {
  constructor(
    protected readonly topic: Name,
    protected readonly message = {} as Messages[Name],
  ) {}

  getMessage(): Messages[Name] {
    return this.message;
  }

  post(): void {
    if (typeof this.topic !== 'string') {
      const topic = toJson(this.topic);
      log.error`PostboxMessage::post | Cannot post message, invalid topic ${topic}`;
      return;
    }
    log.debug`PostboxMessage::post | ${this.topic} | ${() => toJson(this.message)}`;
    bus.publish<Topic>(this.topic, this.message);
  }
}

export interface TypeSpecificFilter {
  name: string;
  label: unknown;
  context: unknown;
  state: unknown;
}

/** The active filters of tables, by table key. */
export class TypeSpecificFilterMessage extends PostboxMessage<typeof Constants.TOPIC_FILTER_TYPE_SPECIFIC> {
  constructor(targetNameOrNames?: unknown) {
    super(Constants.TOPIC_FILTER_TYPE_SPECIFIC);
    this.addName(targetNameOrNames);
  }

  /** Starts an empty list for each name; whatever isn't a text is skipped. */
  addName(targetNameOrNames: unknown): void {
    for (const name of Array.isArray(targetNameOrNames) ? targetNameOrNames : [targetNameOrNames]) {
      if (typeof name === 'string') this.message[name] = [];
    }
  }

  addFilter(
    targetName: string,
    filterName: string,
    label?: unknown,
    context?: unknown,
    state?: unknown,
  ): void {
    if (typeof targetName !== 'string' || typeof filterName !== 'string') {
      const values = [targetName, filterName, label, toJson(context), toJson(state)].join(' | ');
      log.error`TypeSpecificFilterMessage::addFilter | invalid arguments | ${values}`;
      return;
    }
    this.message[targetName] ??= [];
    this.message[targetName].push({ name: filterName, label, context, state });
  }
}

/** Tells that the rows of a table changed; the message is the table's id. */
export class DataUpdateMessage extends PostboxMessage<typeof Constants.TOPIC_DATA_UPDATE> {
  constructor(id: string) {
    super(Constants.TOPIC_DATA_UPDATE, id);
  }
}

export interface NavigationRecord {
  /** What the navigation request asked for. */
  context: { point?: string; view?: string; [option: string]: unknown };
  /** The view that is shown now. */
  viewContext: ViewContext;
  title: string;
  /** Whether the navigation adds an entry to the display history. */
  pushState: boolean;
  /** The composer's state in the view that was left, or null. */
  composerVMState: unknown;
}

/** Tells that a navigation has completed. */
export class OnNavigateMessage extends PostboxMessage<typeof Constants.TOPIC_ONNAVIGATE> {
  constructor(
    inputContext: NavigationRecord['context'],
    viewContext: ViewContext,
    title: string,
    pushState: boolean,
    savedState: unknown,
  ) {
    super(Constants.TOPIC_ONNAVIGATE, {
      context: inputContext,
      viewContext,
      title,
      pushState,
      composerVMState: savedState,
    });
  }
}

/** JSON with its observables read. A message that JSON can't hold must not stop its delivery. */
export function toJson(value: unknown): string {
  /** The records around the member that is written. */
  const around: unknown[] = [];
  try {
    return JSON.stringify(value, function (this: unknown, _name, member) {
      const content = contentOf(member);
      around.length = around.indexOf(this) + 1;
      if (around.includes(content)) return '[loop]';
      around.push(content);
      return content;
    });
  } catch {
    return toLogText(value);
  }
}

/** What an observable holds has had no say yet in its JSON, as a date has. */
function contentOf(member: unknown): unknown {
  if (!ko.isObservable(member)) return member;
  const content = member() as { toJSON?: () => unknown } | null | undefined;
  return contentOf(content?.toJSON ? content.toJSON() : content);
}
