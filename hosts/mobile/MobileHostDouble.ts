import { from, type ObservableInput, Subscription } from 'rxjs';
import { type HostCall, recordHost } from '#hosts/station/HostRecorder.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { type EquipmentPlugin, PAGE_BUS } from '#pelori/data/EquipmentPlugin.ts';
import type { Bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { MobileAnswers } from './MobileAnswers.ts';

type Operation = keyof NotificationOperations;

/** The members of each request, in the order of the operation's arguments. */
const ARGUMENTS: Readonly<Record<Operation, readonly string[]>> = {
  createNotifSubscription: ['fieldNames', 'type', 'view', 'sort', 'filter'],
  updateNotifSubscription: ['subscriptionId', 'view', 'sort', 'filter'],
  keepAliveNotifSubscription: ['subscriptionId'],
  deleteNotifSubscription: ['subscriptionId'],
  actionNotifications: ['cookies', 'action'],
};

/**
 * The mobile app as the page in its web view sees it. Once it is installed, everything the page asks is in `calls`. What
 * the app replies comes from `answers`, always in a later task, as a record on the page's bus.
 */
export class MobileHostDouble {
  readonly calls: HostCall[] = [];
  /** The page reads them once, when it loads. */
  readonly options: Record<string, unknown> = {
    serverDataPlugin: true,
    // The app shows the first view once the page is ready, and takes every navigation after it.
    loadInitialView: false,
    pageReadyHandler: true,
    internalNavigateHandler: true,
    manageSession: false,
    hideHeaderDropdownsPlugin: true,
    hideListEditing: true,
  };
  /** Texts by their numbers. */
  readonly strings: Record<string, string> = {};
  private readonly work = new Subscription();

  constructor(readonly answers: MobileAnswers = {}) {}

  /** Puts the app in the page's place for it; do it before the page's scripts run. */
  install(): this {
    Object.defineProperty(globalThis, EquipmentAppOptions.pluginName, {
      value: recordHost(this.createHost(), this.calls),
      configurable: true,
    });
    return this;
  }

  remove(): void {
    Reflect.deleteProperty(globalThis, EquipmentAppOptions.pluginName);
    this.work.unsubscribe();
    this.answers.dispose?.();
  }

  /** The arguments of each call of a method. */
  argumentsOf(method: string): unknown[][] {
    return this.calls.flatMap(({ member, args }) => (member === method && args ? [args] : []));
  }

  /** Shows a view as if the operator had chosen it in the app. */
  navigate(context?: object | null, options?: object | null): void {
    const view = this.answers.getViewDefinition?.(
      JSON.stringify(context ?? {}),
      JSON.stringify(options ?? {}),
    );
    this.reply(view, (message) => this.publish(Constants.TOPIC_VIEW_DEFINITION, message));
  }

  /** Sends the page a message once it has finished what it is doing. */
  publish(topic: string, message: object): void {
    const record = structuredClone(message);
    setTimeout(() => {
      const page = globalThis as unknown as Record<string, Bus<Record<string, object>> | undefined>;
      page[PAGE_BUS]?.publish(topic, record);
    });
  }

  /** What the page finds under the app's name. */
  createHost(): EquipmentPlugin & Record<string, unknown> {
    const { answers } = this;
    const publishRows = (tableId: string, updates: ObservableInput<object> | undefined): void =>
      this.reply(updates, (update) =>
        this.publish(Constants.TOPIC_PREFIX_TABLE_DATA_UPDATE + tableId, update),
      );
    return {
      options: JSON.stringify(this.options),
      stringTable: JSON.stringify(this.strings),
      logMessage() {},
      pageReady: () => this.navigate(),
      tryNavigateInternal: (context: string, options: string) => {
        this.navigate(JSON.parse(context), JSON.parse(options));
        return true;
      },
      createTableCursor: (tableId, ...request) =>
        publishRows(tableId, answers.createTableCursor?.(tableId, ...request)),
      updateTableCursor: (tableId, ...request) =>
        publishRows(tableId, answers.updateTableCursor?.(tableId, ...request)),
      destroyCursor: (cursorId) => answers.destroyCursor?.(cursorId),
      writePointData: (text) => {
        const request = JSON.parse(text);
        this.reply(answers.writePointData?.(request), (result) =>
          this.publish(request.completionHandler, result),
        );
      },
      getEnumValues: (text) => {
        const { relayId, pointParams } = JSON.parse(text);
        this.reply(answers.getEnumValues?.(pointParams), (enums) =>
          this.publish(Constants.TOPIC_POINT_DATA_RESPONSE, { relayId, response: { enums } }),
        );
      },
      setInputKeyboard() {},
      alert: (_message, onCompleteCb) => void setTimeout(() => onCompleteCb?.()),
      confirm: (_message, onCompleteCb) => void setTimeout(() => onCompleteCb?.(true)),
      prompt: (_message, onCompleteCb) => void setTimeout(() => onCompleteCb?.(true, '')),
      createNotifSubscription: this.relay('notifications', 'createNotifSubscription'),
      updateNotifSubscription: this.relay('notifications', 'updateNotifSubscription'),
      keepAliveNotifSubscription: this.relay('notifications', 'keepAliveNotifSubscription'),
      deleteNotifSubscription: this.relay('notifications', 'deleteNotifSubscription'),
      actionNotifications: this.relay('notifications', 'actionNotifications'),
      createEventNotifSubscription: this.relay('events', 'createNotifSubscription'),
      updateEventNotifSubscription: this.relay('events', 'updateNotifSubscription'),
      keepAliveEventNotifSubscription: this.relay('events', 'keepAliveNotifSubscription'),
      deleteEventNotifSubscription: this.relay('events', 'deleteNotifSubscription'),
      actionEventNotifications: this.relay('events', 'actionNotifications'),
    };
  }

  private relay(service: 'notifications' | 'events', operation: Operation): (request: string) => void {
    const topic =
      service === 'events' ? Constants.TOPIC_EVENT_MANAGER_RESPONSE : Constants.TOPIC_NOTIFICATION_RESPONSE;
    return (text) => {
      const { relayId, ...request } = JSON.parse(text);
      const answers = this.answers[service] as
        | Record<string, ((...request: unknown[]) => ObservableInput<object>) | undefined>
        | undefined;
      const responses = answers?.[operation]?.(...ARGUMENTS[operation].map((name) => request[name]));
      this.reply(responses, (response) => this.publish(topic, { relayId, response }));
    };
  }

  /** What fails stays unanswered, as in the app. */
  private reply<Value>(values: ObservableInput<Value> | undefined, publish: (value: Value) => void): void {
    if (values) this.work.add(from(values).subscribe({ next: publish, error: (e) => console.warn(e) }));
  }
}
