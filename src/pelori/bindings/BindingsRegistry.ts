/*
 * Collects the handlers behind the `kyv` bindings and puts them into Knockout's registry under the
 * names that templates use. Two groups are optional: the one for lists depends on the host's
 * options, the one for faceplates and popups on whether the station is there. Each handler goes in
 * wrapped by `guardHandler`, so an exception in `init` or `update` ends in the log and not in the
 * binding pass.
 */
import ko, { type BindingHandler } from 'knockout';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { EquipmentAppOptions } from '#pelori/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/util/PeloriFunctionalLogger.ts';
import { BannerBinding } from './BannerBinding.ts';
import { BannerDividerBinding } from './BannerDividerBinding.ts';
import { CalloutBinding } from './CalloutBinding.ts';
import { CollapsibleBinding } from './CollapsibleBinding.ts';
import { DebugBinding } from './DebugBinding.ts';
import { EditableBinding } from './EditableBinding.ts';
import { EquipmentIconBinding } from './EquipmentIconBinding.ts';
import { FrameBinding } from './FrameBinding.ts';
import { HeaderDropDownButton } from './HeaderDropDownButton.ts';
import { ImageBinding } from './ImageBinding.ts';
import { InlineElementBinding } from './InlineElementBinding.ts';
import { InvokeCommand } from './InvokeCommand.ts';
import { ItemDetailBinding } from './ItemDetailBinding.ts';
import { ItemDetailParentBinding } from './ItemDetailParentBinding.ts';
import { ListDialogBinding } from './ListDialogBinding.ts';
import {
  ListTreeSearchBinding,
  ListTreeSelectedBinding,
  ListTreeSelectListBinding,
} from './ListTreeBindings.ts';
import { NumberOfChars } from './NumberOfChars.ts';
import { PaneDropDown } from './PaneDropDown.ts';
import { ParamTableRowBinding } from './ParamTableRowBinding.ts';
import { PlaceholderStyleBinding } from './PlaceholderStyleBinding.ts';
import { PrecisionBinding } from './PrecisionBinding.ts';
import { PrimitivesAttributeBinding } from './PrimitivesAttributeBinding.ts';
import { PropertyBinding } from './PropertyBinding.ts';
import { PulsateBinding } from './PulsateBinding.ts';
import { QualityBinding } from './QualityBinding.ts';
import { ResponsiveCardCellBinding } from './ResponsiveCardCellBinding.ts';
import { ResponsiveColumnsBinding } from './ResponsiveColumnsBinding.ts';
import { ResponsiveContentBinding } from './ResponsiveContentBinding.ts';
import { ShapeFaceplateBinding } from './ShapeFaceplateBinding.ts';
import { ShapeParameterViewBinding } from './ShapeParameterViewBinding.ts';
import { ShapePopupBinding } from './ShapePopupBinding.ts';
import { SlideVisible } from './SlideVisible.ts';
import { SortDirectionCssBinding } from './SortDirectionCssBinding.ts';
import { SplitterBinding } from './SplitterBinding.ts';
import { StringTableBinding } from './StringTableBinding.ts';
import { StyleClassBinding } from './StyleClassBinding.ts';
import { TableCellBinding } from './TableCellBinding.ts';
import { TableCellShadingBinding } from './TableCellShadingBinding.ts';
import { TableColumnHeadingBinding } from './TableColumnHeadingBinding.ts';
import { TableColumnWidth } from './TableColumnWidth.ts';
import { TabularDataBinding } from './TabularDataBinding.ts';
import { TaskRequest } from './TaskRequest.ts';
import { TranslucentScreenBinding } from './TranslucentScreenBinding.ts';
import { TreeBinding } from './TreeBinding.ts';

/**
 * The handlers that page and shape templates name. `init` runs once for each element, then `update`, which runs again
 * whenever something that it read has changed. Either may be a static member of a class or a method of one instance
 * that serves every element.
 */
const handlers: Record<string, BindingHandler> = {
  kyvPrimitivesAttr: PrimitivesAttributeBinding,
  kyvProperty: PropertyBinding,
  kyvQuality: QualityBinding,
  kyvEditable: EditableBinding,
  kyvPrecision: PrecisionBinding,
  kyvNumberOfChars: NumberOfChars,
  kyvString: StringTableBinding,
  kyvInvokeCommand: InvokeCommand,
  kyvItemDetailParent: ItemDetailParentBinding,
  kyvItemDetail: ItemDetailBinding,
  kyvShape: ItemDetailBinding,
  kyvParameterView: ShapeParameterViewBinding,
  kyvCallout: CalloutBinding,
  kyvTaskRequest: TaskRequest,
  kyvDropDown: PaneDropDown,
  kyvTree: TreeBinding,
  kyvHeaderDropDownButton: HeaderDropDownButton,
  kyvResponsiveContent: ResponsiveContentBinding,
  kyvResponsiveColumns: ResponsiveColumnsBinding,
  kyvResponsiveCardCell: ResponsiveCardCellBinding,
  kyvFrame: FrameBinding,
  kyvSplitter: SplitterBinding,
  kyvSlideVisible: SlideVisible,
  kyvCollapsible: CollapsibleBinding,
  kyvTranslucentScreen: TranslucentScreenBinding,
  kyvInlineElement: InlineElementBinding,
  kyvDebug: DebugBinding,
  kyvBanner: BannerBinding,
  kyvBannerDivider: BannerDividerBinding,
  kyvTableCell: TableCellBinding,
  kyvTableColumnWidth: TableColumnWidth,
  kyvTableColumnHeading: new TableColumnHeadingBinding(),
  kyvTableCellShading: new TableCellShadingBinding(),
  kyvSortDirection: SortDirectionCssBinding,
  kyvParamTableRow: ParamTableRowBinding,
  kyvTabularData: TabularDataBinding,
  kyvImage: new ImageBinding(),
  kyvEquipmentIcon: new EquipmentIconBinding(),
  kyvStyleClass: StyleClassBinding,
  kyvPlaceholder: PlaceholderStyleBinding,
  kyvPulsate: PulsateBinding,
};

/** A host may not want its operators to edit equipment lists. */
const listHandlers: typeof handlers = {
  kyvListTreeSearch: ListTreeSearchBinding,
  kyvListTreeSelectList: ListTreeSelectListBinding,
  kyvListTreeSelected: ListTreeSelectedBinding,
  kyvListDialog: ListDialogBinding,
};

/** Only the operator station has faceplates and popups. */
const stationHandlers: typeof handlers = {
  kyvFaceplate: new ShapeFaceplateBinding(),
  kyvPopup: new ShapePopupBinding(),
};

/**
 * Fills Knockout's global table, so the handlers serve whatever is bound through the same Knockout
 * instance, not just one view.
 */
export class BindingsRegistry {
  /** Comes before the page is bound and before any shape loads, so that these handlers win over a shape's. */
  static register(): void {
    // An unwanted group comes out as `false`, and spreading `false` adds no keys. Knockout passes
    // over a binding name that has no handler, so a template that names one of these still binds.
    // The choice is made at this moment, so the options have to be loaded before; a later change
    // to them has no effect.
    const all = {
      ...handlers,
      ...(!EquipmentAppOptions.hideListEditing && listHandlers),
      ...(SorvikUtils.sorvikEnvironmentExists() && stationHandlers),
    };
    // Replaces whatever is registered under the name. The guards are built from the tables above
    // and not from what is registered, so a second run doesn't wrap a guard in another guard.
    for (const [name, handler] of Object.entries(all)) {
      ko.bindingHandlers[name] = guardHandler(name, handler);
    }
  }
}

/** A handler that throws would stop the bindings of everything after its element; this one logs it and goes on. */
export function guardHandler(name: string, handler: BindingHandler): BindingHandler {
  // An operation that the handler lacks stays undefined instead of becoming an empty function: a
  // handler with only `update` gets `init: undefined`, and Knockout leaves that step out.
  const guard = (operation: 'init' | 'update'): BindingHandler['init'] =>
    handler[operation] &&
    ((...args) => {
      try {
        // Knockout calls these functions without a `this`; the call through `handler` supplies the
        // class or instance that the method belongs to. The result has to be passed on, because
        // `init` may return `controlsDescendantBindings` to keep Knockout away from the element's
        // children.
        return handler[operation]?.(...args);
      } catch (error) {
        // The operation then returns undefined, so a failed `init` makes no claim to its children
        // and Knockout binds them as usual. A failed `update` runs again when something that it
        // read before the throw changes. Only what is thrown during the call itself comes here,
        // not errors in listeners that a handler attached. The entry reads, for example,
        // `kyvImage::update`.
        PeloriFunctionalLogger.exception(error, `${name}::${operation}`);
      }
    });
  // Its other members stay within reach of whoever delegates to it.
  return Object.assign(Object.create(handler), { init: guard('init'), update: guard('update') });
}
