import ko from 'knockout';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { attempt } from '#pelori/page/logFault.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';

const SHAPE = 'notiflist';

/** The section around a notification list. Its title goes on counting while it is closed. */
export class NotificationListContainerViewModel extends CollapsibleViewModelBase {
  /** The title without the count. */
  titleText = '';
  /** Places in the layout. */
  column = 0;
  order = 0;
  /** A hint for the layout. */
  height = '';
  /** Number of layout columns that the section takes. */
  columnSpan = 0;
  /** Null until the shape is there; a placeholder when it can't be. */
  readonly notificationListViewModel = ko.observable<{ VIEW_TEMPLATE_NAME: string; destroy?(): void } | null>(
    null,
  );
  private isDestroyed = false;

  override initialise(
    definition: PagePart,
    _stateMap?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    this.titleText = ConvUtil.toString(definition.label);
    this.title(this.titleText);
    this.isExpandable(ConvUtil.toBool(definition.isExpandable, true));
    this.column = ConvUtil.toNumber(definition.column);
    this.order = ConvUtil.toNumber(definition.order);
    this.setVisible(!this.isExpandable.peek() || ConvUtil.toBool(definition.expanded));
    this.height = ConvUtil.toString(definition.height);
    this.columnSpan = ConvUtil.toNumber(definition.columnSpan);
    ShapeRegistry.loadShape(SHAPE, () => {
      if (this.isDestroyed) return;
      this.notificationListViewModel(
        CellViewModelSelector.createViewModel(SHAPE, { definition, viewContext }),
      );
    });
  }

  /** Only the count of all tabs reaches the section. */
  updateTitle(
    _data: unknown,
    { detail: { totalNotificationCount } }: CustomEvent<{ totalNotificationCount?: number }>,
  ): void {
    if (totalNotificationCount != null) this.title(`${this.titleText} (${totalNotificationCount})`);
  }

  override destroy(): void {
    this.isDestroyed = true;
    attempt('NotificationListContainerViewModel::destroy', () =>
      this.notificationListViewModel.peek()?.destroy?.(),
    );
  }
}
