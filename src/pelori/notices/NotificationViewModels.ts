import ko from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import type { Notice, NoticeAction } from './Notice.ts';

class NotificationZoneViewModelBase implements Notice {
  /** The actions as the notice's element takes them. */
  readonly actionsAttrString: string;

  constructor(
    readonly sourceId: string,
    readonly title: string,
    readonly description: Notice['description'],
    readonly type: Notice['type'],
    readonly isClosable = false,
    readonly onClose: (() => void) | null = null,
    readonly actions: readonly NoticeAction[] = [],
  ) {
    this.actionsAttrString = JSON.stringify(actions.map(({ name, title, url }) => ({ name, title, url })));
  }

  /** Ends what keeps the description current. */
  dispose(): void {}

  /** The operator has closed the notice. */
  onDismissed(): void {
    this.onClose?.();
    this.dispose();
    bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, this);
  }

  readonly onAction = (_data: unknown, event: CustomEvent<string>): void => {
    this.actions.find(({ name }) => name === event.detail)?.handler?.();
  };
}

/** A notice whose description follows the clock. Each kind fills it in at the end of its constructor. */
class TimeNotificationZoneViewModelBase extends NotificationZoneViewModelBase {
  declare readonly description: ko.Observable<string>;
  readonly updateInterval = setInterval(() => this.update(), Constants.MILLSEC_IN_SEC);

  update(): void {}

  override dispose(): void {
    clearInterval(this.updateInterval);
  }
}

export class FailedToConnectToServerNotification extends NotificationZoneViewModelBase {
  constructor() {
    super(
      'b0d7af20-bc3a-432b-a414-c3a8c54bcc5e',
      StringTable.translateString('cannotConnectToServer'),
      StringTable.translateString('cannotConnectToServerHelp'),
      'critical',
    );
  }
}

/** There is no display to show for a point. */
export class FailedToLoadViewNotification extends NotificationZoneViewModelBase {
  static readonly SOURCE_ID = '2d0a3f0e-7c55-4f0b-9a4e-0f6f4a1b7c52';

  /** @param reason key of the text that explains it */
  constructor(
    pointName: string | null | undefined,
    readonly reason: 'cannotConnectToServerHelp' | 'noSuchDisplay' | 'unreadableDisplay',
  ) {
    super(
      FailedToLoadViewNotification.SOURCE_ID,
      cannotBeShown(pointName),
      StringTable.translateString(reason),
      'critical',
    );
  }
}

/** What an operator can do about a refused value, by the server's error state. */
const REFUSALS: Readonly<Record<number, string>> = {
  [Constants.ERROR_STATE_ACCESS_DENIED]: 'You may not change it.',
  [Constants.ERROR_STATE_RANGE_ERROR]: 'It is outside the range.',
  [Constants.ERROR_STATE_READ_ONLY]: 'It can only be read.',
  [Constants.ERROR_STATE_CONTROL_INHIBITED]: 'Its control is inhibited.',
  [Constants.ERROR_STATE_HARDWARE_UNAVAILABLE]: 'The device does not answer.',
  // No display can give it; in the mobile app, the operator may have declined.
  [Constants.ERROR_STATE_CONTROL_CONFIRM_REQUIRED]: 'It needs a confirmation, which was not given.',
  [Constants.ERROR_STATE_DATA_NOT_CONVERTIBLE]: 'It is not a value of the right kind.',
};

/** The server refused what the operator entered, or didn't say what became of it. */
export class FailedWriteNotification extends NotificationZoneViewModelBase {
  readonly replacesEarlier = true;
  /** What it was made of. */
  readonly failure;

  constructor(...failure: [sourceId: string, name: string, value: string, status: number]) {
    const [sourceId, name, value, status] = failure;
    const reason = REFUSALS[status];
    super(
      sourceId,
      `${name}: ${value} was not ${reason ? 'accepted' : 'confirmed'}`,
      reason ?? 'Check the value before you try again.',
      'important',
      true,
    );
    this.failure = failure;
  }
}

/** Somebody else has changed an equipment list that the operator works on. */
export class ListNotification extends NotificationZoneViewModelBase {
  readonly replacesEarlier = true;

  /** @param help key of the text that tells what can be done */
  constructor(list: string, title: string, help: 'changedListHelp' | 'lostListHelp') {
    super(ListNotification.sourceIdOf(list), title, StringTable.translateString(help), 'important', true);
  }

  /** @param list tag name */
  static sourceIdOf(list: string): string {
    return `list ${list}`;
  }
}

export class UnsupportedViewNotification extends NotificationZoneViewModelBase {
  constructor(viewLabel: string | null | undefined) {
    super(
      'd7b67b0a-28bc-4ca3-95a1-7da2ceb81b0f',
      cannotBeShown(viewLabel),
      StringTable.translateString('unsupportedViewDetail'),
      'information',
    );
  }
}

export class DisconnectedNotification extends TimeNotificationZoneViewModelBase {
  /** @param disconnectTime ms since 1970 */
  constructor(private readonly disconnectTime = Date.now()) {
    super(
      '6129996c-b91c-4124-9520-5264589dbd4e',
      StringTable.translateString('lostConnection'),
      ko.observable(''),
      'critical',
    );
    this.update();
  }

  override update(): void {
    const duration = StrUtils.getDurationString(Math.max(Date.now() - this.disconnectTime, 0));
    this.description(fillIn('lastUpdate', '#{DURATION}', duration));
  }
}

export class SessionTimeoutNotification extends TimeNotificationZoneViewModelBase {
  /** @param timeoutTime ms since 1970 */
  constructor(
    private readonly timeoutTime: number,
    onContinueSession: () => void,
    onLogout: () => void,
  ) {
    super(
      '689146c9-9a4f-4ab2-8b57-a6b92e244814',
      StringTable.translateString('sessionExpiring'),
      ko.observable(''),
      'information',
      false,
      null,
      [
        {
          name: 'continue',
          title: StringTable.translateString('cancelLogout'),
          handler: onContinueSession,
        },
        { name: 'logout', title: StringTable.translateString('logout'), handler: onLogout },
      ],
    );
    this.update();
  }

  override update(): void {
    const duration = StrUtils.getDurationString(Math.max(this.timeoutTime - Date.now(), 0));
    this.description(fillIn('sessionExpiringInfo', '#{DURATION}', duration));
  }
}

export class CookieAcceptanceNotification extends NotificationZoneViewModelBase {
  constructor(onAccept: () => void) {
    const statement = {
      name: 'privacy-statement',
      title: StringTable.translateString('privacyStatement'),
      url: Constants.URL_PRIVACY_STATEMENT,
    };
    super(
      '51d97cad-95d6-4fa2-a438-e73fce2eab8f',
      StringTable.translateString('cookieAcceptance'),
      StringTable.translateString('cookieAcceptanceDetails'),
      'information',
      false,
      null,
      [
        // A deployment without a statement has nothing to lead to.
        ...(statement.url ? [statement] : []),
        {
          name: 'cookie-acceptance',
          title: StringTable.translateString('cookieAcceptanceAction'),
          handler: onAccept,
        },
      ],
    );
  }
}

function cannotBeShown(name: string | null | undefined): string {
  return fillIn('unsupportedView', '#{NAME}', name || StringTable.translateString('genericViewName'));
}

function fillIn(key: Parameters<typeof StringTable.translateString>[0], placeholder: string, value: string) {
  return (StringTable.translateString(key) ?? '').replace(placeholder, () => value);
}
