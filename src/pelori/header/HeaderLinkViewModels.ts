import ko from 'knockout';
import type { CommandTopic } from '#pelori/commands/CommandBase.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';
import { LinkViewModel } from './LinkViewModel.ts';

/** A link of the header with a picture of its own. */
export class HeaderLinkViewModelBase extends LinkViewModel {
  static readonly DEFAULT_STYLE_CLASS = 'headerLinkImage';

  readonly VIEW_TEMPLATE_NAME = 'kyvHeaderLinkViewTemplate';
  readonly styleClass = ko.observable<string | null>(HeaderLinkViewModelBase.DEFAULT_STYLE_CLASS);
  readonly visible = ko.observable(true);

  constructor(
    /** File name of the picture. */
    readonly staticIcon: string | null,
    action: CommandTopic,
  ) {
    super();
    this.command.action = action;
  }
}

/** Leads back to where the operator came from. */
export class NavigateUpLinkViewModel extends HeaderLinkViewModelBase {
  constructor() {
    super('up.png', Constants.TOPIC_COMMAND_NAVIGATEINTERNAL);
  }

  /** @param state what the view finds again on arrival */
  update(context: InputContext, state: object | null, tooltip: string): void {
    this.command.context = context;
    this.command.state = state;
    this.description(tooltip);
  }
}

export class HomeLinkViewModel extends HeaderLinkViewModelBase {
  constructor() {
    super('home.png', Constants.TOPIC_COMMAND_NAVIGATEINTERNAL);
    this.styleClass(null);
    this.command.context = {};
    this.command.parentContext = { type: Constants.NAV_CONTEXT_HOME_LINK };
  }

  setTooltip(tooltip: string): void {
    this.description(tooltip);
  }

  getTooltip(): string {
    return this.description.peek();
  }
}

/** Shows or hides the pinned pane, which takes the place of the header's asset drop-down. */
export class PinTreeViewModel extends HeaderLinkViewModelBase {
  constructor(icon = 'pin.png') {
    super(icon, Constants.TOPIC_COMMAND_PINTREE);
  }

  setTooltip(tooltip: string): void {
    this.description(tooltip);
  }

  getTooltip(): string {
    return this.description.peek();
  }
}

export class ClosePinPaneViewModel extends PinTreeViewModel {
  constructor() {
    super('close.png');
  }
}

/** A button for the operator's equipment lists. */
export class ListEditItemViewModel extends HeaderLinkViewModelBase {
  readonly enabled = ko.observable(true);

  constructor(icon: string, description: string, action: CommandTopic) {
    super(icon, action);
    this.styleClass('listEditEnabled');
    this.description(description);
  }
}

export class LogoutLinkViewModel extends HeaderLinkViewModelBase {
  constructor() {
    super(null, Constants.TOPIC_COMMAND_LOGOUT);
    this.styleClass(null);
  }
}
