/*
 * Puts the page's custom binding handlers into Knockout's global table, from which data-bind
 * attributes take them by name. The handlers lie in four tables: one goes in unconditionally, and
 * the other three depend on the host's options or on the station's environment. A single call to
 * register reads those conditions, merges the tables into ko.bindingHandlers and registers the
 * asset tree as a separate step. The keys are the contract with the templates: renaming one here
 * cuts off the markup that uses it, and the compiler won't notice.
 */
import ko, { type BindingHandler } from 'knockout';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { InvokeCommand } from '#pelori/commands/InvokeCommand.ts';
import { FrameBinding } from '#pelori/content/FrameBinding.ts';
import { ResponsiveContentBinding } from '#pelori/content/ResponsiveContentBinding.ts';
import { SplitterBinding } from '#pelori/content/SplitterBinding.ts';
import { TranslucentScreenBinding } from '#pelori/content/TranslucentScreenBinding.ts';
import { EditableBinding } from '#pelori/elements/EditableBinding.ts';
import { ItemDetailBinding } from '#pelori/elements/ItemDetailBinding.ts';
import { ItemDetailParentBinding } from '#pelori/elements/ItemDetailParentBinding.ts';
import { PrecisionBinding } from '#pelori/elements/PrecisionBinding.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { PropertyBinding } from '#pelori/elements/PropertyBinding.ts';
import { QualityBinding } from '#pelori/elements/QualityBinding.ts';
import { ShapeParameterViewBinding } from '#pelori/elements/ShapeParameterViewBinding.ts';
import { ShapeFaceplateBinding, ShapePopupBinding } from '#pelori/elements/ShapeProxyBinding.ts';
import { TaskRequest } from '#pelori/elements/TaskRequest.ts';
import { HeaderDropDownButton } from '#pelori/header/HeaderDropDownButton.ts';
import { registerAssetTree } from '#pelori/lists/assetTreeComponent.ts';
import { CalloutBinding } from '#pelori/lists/CalloutBinding.ts';
import { ListDialogBinding } from '#pelori/lists/ListDialogBinding.ts';
import {
  ListTreeSearchBinding,
  ListTreeSelectedBinding,
  ListTreeSelectListBinding,
} from '#pelori/lists/ListTreeBindings.ts';
import { DebugBinding } from '#pelori/page/DebugBinding.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { EquipmentIconBinding } from '#pelori/page/EquipmentIconBinding.ts';
import { guardBindings } from '#pelori/page/guardBindings.ts';
import { ImageBinding } from '#pelori/page/ImageBinding.ts';
import { NumberOfChars } from '#pelori/page/NumberOfChars.ts';
import { PaneDropDown } from '#pelori/page/PaneDropDown.ts';
import { PlaceholderStyleBinding } from '#pelori/page/PlaceholderStyleBinding.ts';
import { PulsateBinding } from '#pelori/page/PulsateBinding.ts';
import { StringTableBinding } from '#pelori/page/StringTableBinding.ts';
import { StyleClassBinding } from '#pelori/page/StyleClassBinding.ts';
import { CollapsibleBinding } from '#pelori/sections/CollapsibleBinding.ts';
import { SlideVisible } from '#pelori/sections/SlideVisible.ts';
import { BannerBinding, BannerDividerBinding } from '#pelori/tables/BannerBinding.ts';
import { InlineElementBinding } from '#pelori/tables/InlineElementBinding.ts';
import { ParamTableRowBinding } from '#pelori/tables/ParamTableRowBinding.ts';
import { ResponsiveCardCellBinding } from '#pelori/tables/ResponsiveCardCellBinding.ts';
import { ResponsiveColumnsBinding } from '#pelori/tables/ResponsiveColumnsBinding.ts';
import { SortDirectionCssBinding } from '#pelori/tables/SortDirectionCssBinding.ts';
import { TableCellBinding } from '#pelori/tables/TableCellBinding.ts';
import { TableCellShadingBinding } from '#pelori/tables/TableCellShadingBinding.ts';
import { TableColumnHeadingBinding } from '#pelori/tables/TableColumnHeadingBinding.ts';
import { TableColumnWidth } from '#pelori/tables/TableColumnWidth.ts';
import { TabularDataBinding } from '#pelori/tables/TabularDataBinding.ts';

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

/** A host may have menus of its own. */
const menuHandlers: typeof handlers = { kyvHeaderDropDownButton: HeaderDropDownButton };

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
 * Knockout looks a handler up by its name at the moment it binds an element. Registration
 * therefore has to be complete before ko.applyBindings runs, because an element that is already
 * bound doesn't pick up a handler that comes later. The options count in the same way: they are
 * read when register runs, so changing one afterwards neither adds nor removes a binding.
 */
export class BindingsRegistry {
  /** Comes before the page is bound and before any shape loads, so that these handlers win over a shape's. */
  static register(): void {
    // Runs ahead of the merge, so on the first call ko.bindingHandlers doesn't hold the page's
    // tables yet. Keep it first, so that it isn't handed a table that is already filled.
    guardBindings();
    // Each condition yields either a table or a falsy value, and Object.assign passes over false,
    // null and undefined. With hideListEditing true, for example, the third source is false and
    // the four list bindings stay out; with the option unset, !undefined is true and they go in.
    // Knockout itself ignores a binding name that has no handler, so markup naming a table that
    // was left out doesn't fail for that reason. A name already in ko.bindingHandlers is
    // overwritten. The four tables share no key, so their order among themselves doesn't matter.
    Object.assign(
      ko.bindingHandlers,
      handlers,
      !EquipmentAppOptions.hideHeaderDropdownsPlugin && menuHandlers,
      !EquipmentAppOptions.hideListEditing && listHandlers,
      SorvikUtils.sorvikEnvironmentExists() && stationHandlers,
    );
    // Stands outside the merge because it is a call and not an entry of a handler table. It
    // depends on no option: a host that hides list editing or the header menus still gets the
    // asset tree.
    registerAssetTree();
  }
}
