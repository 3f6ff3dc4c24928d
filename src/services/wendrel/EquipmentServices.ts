import { EMPTY, of } from 'rxjs';
import {
  CreateCursorRequest,
  CursorDestroyed,
  CursorKeptAlive,
  DestroyCursorRequest,
  LockTableRequest,
  NavListCreate,
  NavListRequest,
  UpdateCursorRequest,
  ViewDefinition,
  ViewDefOptions,
  ViewDestroyed,
  ViewKeptAlive,
} from '#services/wire/generated/EquipmentServices.js';
import type { Asset } from '#services/wire/generated/PointData.js';
import type { Handler } from './App.ts';
import { DataUtils } from './DataUtils.ts';
import type { Equipment } from './Equipment.ts';
import { Oven, Pump, Test, Well } from './equipmentTypes.ts';
import type { Plugin } from './Plugin.ts';
import type { Point } from './Points.ts';
import { ProtoUtils } from './ProtoUtils.ts';
import type { Table } from './Table.ts';
import { TableCursor } from './TableCursor.ts';

/** The simulated equipment manager: displays of the plant, and cursors over their tables. */
export class EquipmentServices {
  readonly tableCursors = new Map<string, TableCursor>();
  /** The order is that of the tables in a summary. */
  readonly dataTypesRegistry = new Map<string, Equipment>([
    ['well', Well],
    ['oven', Oven],
    ['test', Test],
    ['pump', Pump],
  ]);
  viewDefCount = 0;

  constructor(private readonly plugin: Plugin) {}

  readonly GetViewDefinition: Handler = (payload) => {
    const options = ProtoUtils.decodeAnyMessage(ViewDefOptions, payload);
    const context = JSON.parse(options.context || '{}') as { point?: string; view?: string };
    const name = context.point || '$ASSETMODEL';
    const asset = DataUtils.findAsset(name);
    const point = DataUtils.findPoint(name);
    const definition = asset
      ? this.summaryViewDefinition(asset)
      : point && this.detailViewDefinition(point, context.view);
    return of(
      ProtoUtils.buildAnyMessage(
        ViewDefinition,
        'kyv.ViewDefinition',
        definition && { id: `ViewDefinition${++this.viewDefCount}`, def: JSON.stringify(definition) },
      ),
    );
  };

  readonly CreateTableCursor: Handler = (payload) => {
    const request = ProtoUtils.decodeAnyMessage(CreateCursorRequest, payload);
    return this.tableCursors.get(request.tableDef)?.createTableCursor(request) ?? EMPTY;
  };

  readonly UpdateTableCursor: Handler = (payload) => {
    const request = ProtoUtils.decodeAnyMessage(UpdateCursorRequest, payload);
    return this.tableCursors.get(request.cursorId)?.updateTableCursor(request) ?? EMPTY;
  };

  /** The rows never freeze; the reply is an update like any other. */
  readonly SetTableLockedState: Handler = (payload) => {
    const { cursorId } = ProtoUtils.decodeAnyMessage(LockTableRequest, payload);
    const cursor = this.tableCursors.get(cursorId);
    return cursor ? of(cursor.getNextDataUpdate()) : EMPTY;
  };

  readonly DestroyCursor: Handler = (payload) => {
    const { cursorId } = ProtoUtils.decodeAnyMessage(DestroyCursorRequest, payload);
    return (
      this.tableCursors.get(cursorId)?.destroyTableCursor() ??
      of(ProtoUtils.buildAnyMessage(CursorDestroyed, 'kyv.CursorDestroyed', { destroyed: true }))
    );
  };

  readonly CreateNavigationList: Handler = (payload) => {
    const { context, offset, windowSize } = ProtoUtils.decodeAnyMessage(NavListCreate, payload);
    return this.tableCursors.get(context)?.createNavigationList(offset, windowSize) ?? EMPTY;
  };

  readonly GetNavigationListData: Handler = (payload) => {
    const { listId, offset, windowSize } = ProtoUtils.decodeAnyMessage(NavListRequest, payload);
    return this.tableCursors.get(listId)?.getNavigationListData(offset, windowSize) ?? EMPTY;
  };

  readonly DestroyView: Handler = () =>
    of(ProtoUtils.buildAnyMessage(ViewDestroyed, 'kyv.ViewDestroyed', { destroyed: true }));

  readonly KeepPageViewAlive: Handler = () =>
    of(ProtoUtils.buildAnyMessage(ViewKeptAlive, 'kyv.ViewKeptAlive', { alive: true }));

  readonly KeepTableCursorAlive: Handler = () =>
    of(ProtoUtils.buildAnyMessage(CursorKeptAlive, 'kyv.CursorKeptAlive', { alive: true }));

  /** One table for each type of equipment in the asset. */
  private summaryViewDefinition({ name, description }: Asset): object {
    this.plugin.logInfo(`ViewDefinition called for asset ${name}`);
    const points = DataUtils.allPointsIn(name);
    this.plugin.logInfo(`ViewDefinition for ${name} contains ${points.length} points`);
    const pageParts: object[] = [];
    for (const [type, equipment] of this.dataTypesRegistry) {
      const isOfType = (point: Point): boolean => point.type === type;
      const group = points.filter(isOfType);
      if (group.length === 0) continue;
      this.plugin.logInfo(`ViewDefinition for asset ${name} contains ${group.length} ${type}(s)`);
      const table = equipment.summaryTable(group);
      this.addCursor(table, (assets) => DataUtils.allPointsIn(...assets).filter(isOfType));
      pageParts.push(table.definition);
    }
    return {
      viewContext: { pointName: name, pointType: 'asset', viewName: description, viewLabel: description },
      pageParts,
    };
  }

  private detailViewDefinition(point: Point, requestedView?: string): object {
    this.plugin.logInfo(`ViewDefinition called for point ${point.name}`);
    const equipment = this.dataTypesRegistry.get(point.type);
    if (!equipment) return { viewContext: {}, pageParts: [], contentLinks: [] };
    const views = equipment.detailViews(point);
    const viewName = requestedView || equipment.defaultViewName;
    const tables = equipment.detailTables(point, viewName);
    for (const { table } of tables) this.addCursor(table);
    return {
      viewContext: {
        pointName: point.name,
        pointType: 'point',
        pointLabel: point.desc,
        viewName,
        viewLabel: views.find(({ name }) => name === viewName)?.label ?? '',
      },
      pageParts: tables.map(({ definition }) => definition),
      contentLinks: views.map(({ name, label }) => ({
        items: [
          {
            isCurrent: name === viewName,
            command: { action: 'NavigateInternal', context: { point: point.name, view: name } },
            content: { label },
          },
        ],
      })),
    };
  }

  private addCursor(table: Table, rowsIn?: (assets: string[]) => Point[]): void {
    this.tableCursors.set(table.tableId, new TableCursor(table, this.plugin, rowsIn));
  }
}
