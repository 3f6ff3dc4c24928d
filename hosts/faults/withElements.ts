/*
 * Wraps a plant's message bus so that one extra point, "Elements", is answered here and everything
 * else goes on to the plant. A page first asks for the point's view, whose columns are the element
 * types, then opens a cursor that delivers one row with a cell for each column. Both are built
 * from the same `types` array, so cell and column match by index.
 */
import { map, type Observable, of, timer } from 'rxjs';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import {
  CreateCursorRequest,
  CursorUpdate,
  UpdateCursorRequest,
  ViewDefinition,
  ViewDefOptions,
} from '#services/wire/generated/EquipmentServices.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import { SHAPE_NAMES } from './openPage.ts';

/**
 * Requests for a table are recognised by a definition or cursor id that starts with this text, and
 * so do the names of the parts in `createView`.
 */
const POINT = 'Elements';
const UPDATE_PERIOD = 1000;

/**
 * The values fit together so that each kind of format has something to show: 1 lies within the
 * range 0 to 10 and the breakpoint 0-9, and has a state in the mapping, `fail`.
 */
const CELL = {
  source: {
    point: POINT,
    param: 'PV',
    quality: 0x3c0,
    presentationType: 0,
    value: { data: 1, type: 'real4', text: 'Running' },
    rangeLow: { data: 0, type: 'real4' },
    rangeHigh: { data: 10, type: 'real4' },
    mostImportantAlarm: 0x630,
    securityLevel: 0,
    units: 'kPa',
  },
  format: {
    stateMapping: '0:good,1:fail',
    colorBreakpoints: '0-9:#ff0000',
    numericDisplayFormat: '%.4f',
    parameterOffset: 0,
    parameterOffsetCount: 5,
    icon: 'map-pin.png',
    label: 'Reset',
    styleClass: 'sp',
    rangeOrigin: 1,
    fillColor: '#ff0000',
    contentWidth: 6,
  },
  behavior: { enableParameterView: true, parameterLinkedViewName: 'values' },
  command: { action: 'NavigateInternal', context: { point: POINT } },
};

/** Each shows the columns in another way. */
const VIEWS = {
  detail: { pointType: 'Equipment', parts: ['banner', 'parameters', 'relationshipsTable'] },
  summary: { pointType: 'Asset', parts: ['tabular', 'card'] },
};

/** Ones that need more than a cell. */
const OTHER_TYPES = ['displaylink', 'displaygrouplink', 'limittrend', 'notiflist'];

/** A plant that also has a point "Elements", whose displays show an element of every type. */
export function withElements(plant: MessageBus): MessageBus {
  const types = SHAPE_NAMES.filter((name) => !OTHER_TYPES.includes(name));
  // Shared by all cursors of this bus: if two are opened, the first update of one has number 0 and
  // that of the other 1.
  let sequenceNo = 0;
  const update = (cursorId: string): Any => {
    const cells = types.map(createCell);
    const rows = [{ index: 0, completeData: true, icon: 'pump.png', cells }];
    const updateInfo = { sequenceNo: sequenceNo++, updateId: 1, totalRows: 1, isTableLocked: false, rows };
    return reply('CursorUpdate', CursorUpdate.encode({ cursorId, updateInfo: JSON.stringify(updateInfo) }));
  };
  // Returns undefined for whatever isn't about the point, which makes `send` fall back to the
  // plant. A topic without `::` has no method and ends there too.
  const answer = (topic: string, { value }: Any): Observable<Any> | undefined => {
    const [, method] = topic.split('::');
    if (method === 'GetViewDefinition') {
      const { point, view = 'detail' } = JSON.parse(ViewDefOptions.decode(value).context);
      if (point !== POINT) return;
      const def = JSON.stringify(createView(view, types));
      return of(reply('ViewDefinition', ViewDefinition.encode({ id: POINT, def })));
    }
    if (method === 'CreateTableCursor') {
      const { tableDef } = CreateCursorRequest.decode(value);
      // The definition doubles as the cursor's id, so a later `UpdateTableCursor` passes the same
      // `startsWith` test. Rows come at once and then every second until the subscriber leaves.
      if (tableDef.startsWith(POINT)) return timer(0, UPDATE_PERIOD).pipe(map(() => update(tableDef)));
    }
    if (method === 'UpdateTableCursor') {
      const { cursorId } = UpdateCursorRequest.decode(value);
      if (cursorId.startsWith(POINT)) return of(update(cursorId));
    }
    return;
  };
  return {
    send: (topic, payload, multiResponse) =>
      answer(topic, payload) ?? plant.send(topic, payload, multiResponse),
  };
}

function createView(viewName: keyof typeof VIEWS, types: string[]): object {
  // The name must be a key of `VIEWS`; for another one the destructuring throws.
  const { pointType, parts } = VIEWS[viewName];
  const columnDefinition = types.map((elementType, index) => ({
    name: `column${index}`,
    label: elementType,
    elementType,
    units: 'kPa',
    width: '5',
    sortable: true,
    helpSummary: 'Help',
    helpDetails: 'Details',
  }));
  return {
    viewContext: { pointName: POINT, pointType, viewName, viewLabel: viewName },
    pageParts: parts.map((type) => ({
      type,
      name: `${POINT} ${type}`,
      label: type,
      context: { type },
      expanded: true,
      initialPageSize: 5,
      columnDefinition,
    })),
  };
}

/** An element of several parameters has a cell for each. */
function createCell(type: string): object {
  // A view model made from an empty cell tells which parameters the type has. With two such
  // members, `a` and `b`, the result is `{ a: CELL, b: CELL }`; with none it is `CELL` itself.
  const parameters = Object.entries(CellViewModelSelector.createViewModel(type, {})).filter(
    ([, member]) => member instanceof PointParamViewModel,
  );
  return parameters.length ? Object.fromEntries(parameters.map(([name]) => [name, CELL])) : CELL;
}

function reply(type: string, value: Uint8Array): Any {
  return AnyUtils.packAny(`kyv.${type}`, value);
}
