/*
 * Wraps the simulated plant's handler for view definitions: it adjusts the request, lets the
 * simulated plant answer, and rewrites the JSON in the reply. A view of a point gets named trend
 * plots and, if the point has settings, those and its alarms; a view of an asset gets a summary, a
 * view of faults, alarms and the menu of lists. The steps edit one parsed view in turn and build
 * on each other's results, above all on its view name and links. Tables that are added get a
 * cursor in the simulated plant's tableCursors.
 */
import { map } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { Assets } from '#services/wendrel/Assets.ts';
import { DataUtils } from '#services/wendrel/DataUtils.ts';
import type { EquipmentServices } from '#services/wendrel/EquipmentServices.ts';
import type { Plugin } from '#services/wendrel/Plugin.ts';
import { type Point, Points } from '#services/wendrel/Points.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import { Table } from '#services/wendrel/Table.ts';
import { TableCursor } from '#services/wendrel/TableCursor.ts';
import { ViewDefinition, ViewDefOptions } from '#services/wire/generated/EquipmentServices.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import { listMenu } from './listMenu.ts';
import { ALARMS_PART, PLANT_PARTS } from './notificationParts.ts';
import type { Plant } from './Plant.ts';
import { SETTINGS } from './settings.ts';

interface ColumnRecord {
  name: string;
  label: string;
  units: string;
  elementType: string;
}

/**
 * Only members that are read or changed here are declared; JSON.parse keeps the others, and they
 * go back out with the reply.
 */
interface PagePart {
  type: string;
  name?: string;
  labelSuffix?: string;
  columnDefinition?: ColumnRecord[];
  trendDefinition?: { table: { columnDefinition: ColumnRecord[] } };
}

interface ContentLink {
  isCurrent: boolean;
  command: object;
  content: { label: string };
}

interface ContentLinkGroup {
  content?: { label: string };
  items: ContentLink[];
}

interface View {
  viewContext: {
    pointName: string;
    pointType: string;
    pointLabel?: string;
    viewName: string;
    viewLabel: string;
  };
  pageParts: PagePart[];
  contentLinks?: ContentLinkGroup[];
}

const ALARMS_VIEW = 'alarms';
/** Where a press on a value leads. */
const PARAMETER_VIEW = 'ParameterTrend';
const SUMMARY = { view: 'summary', label: 'Summary' };
const FAULTS = { view: 'faults', label: 'Faults' };

/** Neither an alarm's colour nor too faint in either theme. */
const PLOT_COLORS = ['#3583bd', '#b06c3b', '#3f8a55', '#7f7d73'];

const TABLE_FILTERS = [
  { name: 'InAlarm', label: 'In Alarm', isFavourite: true },
  { name: 'NotGood', label: 'Bad Quality' },
];

/** The simulated plant's displays, with what its tables can do here, the settings of a point and its alarms. */
export function extendedViews(plant: Plant, simulated: EquipmentServices, plugin: Plugin): Handler {
  // Made once for this handler, so all views of assets share one menu and one registered cursor.
  const menu = listMenu(simulated, plugin);
  // Later steps read the payload as it came, not the copy with known names, because that copy no
  // longer says that a single parameter's trend was asked for.
  return (payload) =>
    simulated.GetViewDefinition(withKnownNames(payload)).pipe(
      map((reply) => {
        const { id, def } = ViewDefinition.decode(reply.value);
        if (!def) return reply;
        const view: View = JSON.parse(def);
        // The menu of lists is 'tabular' too; it joins after this loop and so keeps its own
        // columns and gets no filters.
        for (const part of view.pageParts) if (part.type === 'tabular') offerSortAndFilters(part);
        const point = DataUtils.findPoint(view.viewContext.pointName);
        if (point) view.viewContext.pointType = 'Equipment';
        else {
          // This starts the asset's links afresh, so it must come before faults and alarms add
          // theirs.
          nameSummary(view, payload);
          offerFaults(view, plant, simulated, plugin);
        }
        // Narrowing comes first: it relabels the one plot that is left, and namePlots finds the
        // parameter by that label.
        if (point) narrowTrend(view, plant, payload);
        for (const { trendDefinition } of view.pageParts) {
          if (point && trendDefinition) namePlots(trendDefinition, plant, point.name);
        }
        if (point && plant.hasSettings(point.name) && view.viewContext.viewName === 'detail') {
          view.pageParts.push(settingsPart(point, simulated, plugin));
        }
        // An asset's alarm page has four parts, its own alarms and three for the plant; a point's
        // has one. A point without settings isn't offered alarms.
        if (!point || plant.hasSettings(point.name)) offerAlarms(view, point ? [] : PLANT_PARTS);
        // Links come in several groups, one for each that was added here; after the last addition
        // they are merged into one.
        const links = view.contentLinks?.flatMap(({ items }) => items);
        if (links) view.contentLinks = [{ content: { label: 'Views' }, items: links }];
        // Added last, since offerAlarms may replace all parts of the page.
        if (!point) view.pageParts.push(menu);
        return ProtoUtils.buildAnyMessage(ViewDefinition, 'kyv.ViewDefinition', {
          id,
          def: JSON.stringify(view),
        });
      }),
    );
}

/**
 * An empty context is read as one without members.
 */
function contextOf(payload: Any): { point?: string; param?: string; view?: string } {
  return JSON.parse(ViewDefOptions.decode(payload.value).context || '{}');
}

/** A page that goes back in its history asks for a point in lower case; a control system knows it all the same. */
function withKnownNames(payload: Any): Any {
  const request = ViewDefOptions.decode(payload.value);
  const context = contextOf(payload);
  const names = [Assets.assets, Assets.lists].flatMap(DataUtils.allAssetsIn);
  const point = [...names, ...Points.map(({ name }) => name)].find(
    (name) => name.toLowerCase() === context.point?.toLowerCase(),
  );
  // The simulated plant is asked for its whole trend; narrowTrend then cuts the answer down to the
  // one parameter.
  const view = context.view === PARAMETER_VIEW ? 'trend' : context.view;
  const fields = { ...request, context: JSON.stringify({ ...context, point, view }) };
  // A point that isn't known leaves the request as it was.
  return point ? ProtoUtils.buildAnyMessage(ViewDefOptions, 'kyv.ViewDefOptions', fields) : payload;
}

/** Equipment is sorted by its name until the operator chooses another column. */
function offerSortAndFilters(part: PagePart): void {
  // The column of links holds the names; a table without one gets no default sort.
  const name = part.columnDefinition?.find(({ elementType }) => elementType === 'link')?.name;
  Object.assign(part, {
    columnDefinition: part.columnDefinition?.map((column) => ({
      ...column,
      ...headingOf(column),
      sortable: true,
    })),
    configuredFilters: TABLE_FILTERS,
    ...(name && { defaultSort: { column: name, direction: 'ascending' } }),
  });
}

/** The simulated plant's columns are all of one width, and some have only numbers for units. */
function headingOf({ label, units, elementType }: ColumnRecord): object {
  if (elementType === 'alarmicon') return { label: 'Alarm', width: '4' };
  if (elementType === 'link') return { label: 'Name', units: '', width: '6' };
  return { label, units: units.startsWith('Units') ? 'E3M3' : units };
}

/** The trend of one value has no other plots. */
function narrowTrend({ viewContext, pageParts, contentLinks }: View, plant: Plant, payload: Any): void {
  const { view, param = '' } = contextOf(payload);
  const parameter = plant.find(viewContext.pointName, param);
  // A parameter that isn't found leaves the whole trend as it is.
  if (view !== PARAMETER_VIEW || typeof parameter === 'number') return;
  const { label } = parameter.content;
  Object.assign(viewContext, { viewName: view, viewLabel: label });
  for (const { trendDefinition } of pageParts) {
    if (!trendDefinition) continue;
    const [plot] = trendDefinition.table.columnDefinition;
    trendDefinition.table.columnDefinition = plot ? [{ ...plot, label }] : [];
  }
  // The view is now that of one parameter, which none of these links leads to.
  for (const link of contentLinks?.flatMap(({ items }) => items) ?? []) link.isCurrent = false;
}

/** The simulated plant doesn't say what its trends plot, nor how often; and it plots in the brightest colours there are. */
function namePlots(trend: NonNullable<PagePart['trendDefinition']>, plant: Plant, point: string): void {
  const columnDefinition = trend.table.columnDefinition.map((column, index) => {
    const { name = '', content } = plant.shownBy(point, { parameters: { label: column.label } }) ?? {};
    return {
      ...column,
      point: `SRV1:${point}`,
      param: name,
      pointRaw: point,
      paramRaw: name,
      units: content?.units,
      color: PLOT_COLORS[index],
      lowScale: String(content?.low),
      highScale: String(content?.high),
    };
  });
  // The trend's own members win over these defaults because they are spread after them; only the
  // table is then replaced.
  Object.assign(trend, {
    rangeMode: 'individual',
    sampleInterval: 5,
    period: 3600,
    ...trend,
    table: { ...trend.table, columnDefinition },
  });
}

function settingsPart(point: Point, simulated: EquipmentServices, plugin: Plugin): PagePart {
  const table = new Table('Settings', 'parameters', SETTINGS, [point]);
  simulated.tableCursors.set(table.tableId, new TableCursor(table, plugin));
  return { ...table.definition, column: 2 } as unknown as PagePart;
}

/** The simulated plant has one view of an asset, and calls it by the asset's name. */
function nameSummary(view: View, payload: Any): void {
  const { view: viewName = SUMMARY.view } = contextOf(payload);
  const { pointName, viewLabel } = view.viewContext;
  // The old viewLabel, the asset's name, moves to pointLabel. 'Summary' is set whatever the view's
  // name; the steps for faults and alarms overwrite it on their own pages.
  Object.assign(view.viewContext, { pointLabel: viewLabel, viewName, viewLabel: SUMMARY.label });
  view.contentLinks = [linkTo(pointName, SUMMARY.view, SUMMARY.label, viewName === SUMMARY.view)];
}

/** The tables of the summary, each with nothing but the equipment whose measurements have faults. */
function offerFaults(view: View, plant: Plant, simulated: EquipmentServices, plugin: Plugin): void {
  const { viewContext, contentLinks } = view;
  const isCurrent = viewContext.viewName === FAULTS.view;
  const faultyIn = (...assets: string[]) =>
    DataUtils.allPointsIn(...assets).filter(({ name }) => plant.hasFault(name));
  // An open view of faults keeps its link even when the last fault has gone; elsewhere the link
  // appears only while there are faults.
  if (!isCurrent && faultyIn(viewContext.pointName).length === 0) return;
  contentLinks?.push(linkTo(viewContext.pointName, FAULTS.view, FAULTS.label, isCurrent));
  if (!isCurrent) return;
  viewContext.viewLabel = FAULTS.label;
  for (const part of view.pageParts) {
    const table = simulated.tableCursors.get(part.name ?? '')?.table;
    if (!table) continue;
    part.labelSuffix = 'with faults';
    // Read before the rows are replaced: if none of them is faulty, the emptied table no longer
    // shows which type it holds.
    const type = table.rows[0]?.type;
    const rowsIn = (assets: string[]) => faultyIn(...assets).filter((point) => point.type === type);
    table.rows = rowsIn([viewContext.pointName]);
    // The cursor gets the same function, so rows that it takes for other assets are also limited
    // to faulty equipment of this type.
    simulated.tableCursors.set(table.tableId, new TableCursor(table, plugin, rowsIn));
  }
}

function linkTo(point: string, view: string, label: string, isCurrent: boolean): ContentLinkGroup {
  const command = { action: 'NavigateInternal', context: { point, view } };
  return { items: [{ isCurrent, command, content: { label } }] };
}

function offerAlarms(view: View, others: readonly object[]): void {
  const { viewContext, contentLinks } = view;
  const isCurrent = viewContext.viewName === ALARMS_VIEW;
  if (isCurrent) {
    viewContext.viewLabel = ALARMS_PART.label;
    // The array is new for each view, so parts that are pushed later don't pile up in the shared
    // constants.
    Object.assign(view, { pageParts: [ALARMS_PART, ...others] });
  }
  contentLinks?.push(linkTo(viewContext.pointName, ALARMS_VIEW, ALARMS_PART.label, isCurrent));
}
