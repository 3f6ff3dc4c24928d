/*
 * Turns a click on an element into a command that leads to its parameter's view, unless the item's
 * quality counts as editable. An update passes the data to ItemDetailBinding and adds or removes
 * the click listener. A click then looks the item up from the element again, so quality and
 * references are those of the moment of the click.
 */
import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { NavigateToParameterViewCommand } from '#pelori/commands/navigationCommands.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { type ItemData, ItemDetailBinding, itemOf } from './ItemDetailBinding.ts';
import { readMember } from './shownParameter.ts';

interface ParameterView {
  data: ItemData;
  enabled: MaybeObservable<unknown>;
}

/** Leads from a value that can't be edited to the view of its parameter. */
export class ShapeParameterViewBinding {
  static init(element: Element): void {
    // The listener goes when Knockout disposes of the element, whether or not it was enabled at
    // the time.
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => ShapeParameterViewBinding.dispose(element));
  }

  static update(element: HTMLElement, valueAccessor: () => Partial<ParameterView>): void {
    const { data, enabled } = valueAccessor();
    if (data == null) throw new Error('data property for kyvParameterView binding is required');
    // Only a missing option fails here; an observable that holds null or false passes and is
    // unwrapped below.
    if (enabled == null) throw new Error('enabled property for kyvParameterView binding is required');
    ItemDetailBinding.update(element, () => ({ data }));
    // The browser adds the same listener only once, however often this runs.
    if (ConvUtil.toBool(ko.unwrap(enabled))) {
      element.addEventListener('click', ShapeParameterViewBinding.onClickHandler);
    } else {
      ShapeParameterViewBinding.dispose(element);
    }
  }

  static onClickHandler({ currentTarget }: Event): void {
    // currentTarget is the element that has the listener, even when the click hit one of its
    // children.
    ShapeParameterViewBinding.onClick(currentTarget as Element);
  }

  /** Answers false when it has taken the click, even if the operator may not follow it. */
  static onClick(element: Element): boolean {
    log.loop`ShapeParameterViewBinding::onClick`;
    const item = itemOf(element);
    // True tells the caller that the click is still free to be used, and no command is published.
    if (!item || IpsQualityUtils.isEditable(readMember(item.source, 'quality'))) return true;
    const { source, metaData, behavior } = item;
    const command = new NavigateToParameterViewCommand();
    command.initialise(
      readMember(source, 'dataRefPoint'),
      readMember(source, 'dataRefParam'),
      { label: readMember(metaData, 'label'), units: readMember(item, 'units') ?? '' },
      readMember(behavior, 'parameterLinkedViewName'),
      item.command.parentContext,
    );
    publishCommand({ command });
    return false;
  }

  static dispose(element: Element): void {
    element.removeEventListener('click', ShapeParameterViewBinding.onClickHandler);
  }
}
