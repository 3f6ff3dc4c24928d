/*
 * Loads the page of the simulated plant in a frame and talks to it as a mobile app would: requests
 * go in through handleSend, and replies come back through a bridge object on the frame's window.
 * The test follows one table from its view definition through its cursor and first update to its
 * end, then asks for an unknown service. The bridge gathers replies and errors in order, so each
 * step relies on the counts of the steps before.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { App } from '#services/wendrel/App.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import {
  CreateCursorRequest,
  CursorUpdate,
  DestroyCursorRequest,
  ViewDefinition,
  ViewDefOptions,
} from '#services/wire/generated/EquipmentServices.js';
import { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';

const frame = document.createElement('iframe');
afterEach(() => frame.remove());

/** The app's bridge: like a native object, it refuses calls that aren't made on itself. */
class AndroidPluginDouble {
  /**
   * Private fields do the refusing: publishMessage or logError with another this throws a
   * TypeError on reaching for them.
   */
  readonly #replies: { key: string; reply: Any }[] = [];
  readonly #errors: string[] = [];

  get replies() {
    return this.#replies;
  }
  get errors() {
    return this.#errors;
  }
  logError(message: string): void {
    this.#errors.push(message);
  }
  logWarn(_message: string): void {}
  logInfo(_message: string): void {}
  publishMessage(key: string, data: string): void {
    this.#replies.push({ key, reply: Any.decode(ProtoUtils.decodeStringToBytes(data)) });
  }
}

test('runs the simulated plant for the mobile app', async () => {
  frame.src = new URL('./corvanewendrel.html', import.meta.url).pathname;
  document.body.append(frame);
  // The frame loads asynchronously; its window counts as ready once app is set.
  const page = await vi.waitUntil(() => {
    const host = frame.contentWindow as unknown as { app?: App; AndroidPlugin: AndroidPluginDouble };
    return host.app && host;
  }, 10_000);
  const bridge = new AndroidPluginDouble();
  // The bridge has to be in place before the first request, whose reply is expected as soon as
  // handleSend returns.
  page.AndroidPlugin = bridge;
  // Wraps a request in an Any and passes its bytes as a plain array of numbers. The key comes back
  // with each reply to that request.
  const send = <Value>(method: string, type: MessageType<Value>, fields: Fields<Value>, key: string): void =>
    page.app?.handleSend(
      `EquipmentManager::${method}`,
      Array.from(Any.encode(ProtoUtils.buildAnyMessage(type, 'kyv.Request', fields))),
      key,
    );

  send('GetViewDefinition::ViewDefOptions', ViewDefOptions, { context: '{"point":"$OIL"}' }, 'view');
  expect(bridge.replies).toHaveLength(1);
  const view = JSON.parse(ViewDefinition.decode(bridge.replies[0]?.reply.value ?? new Uint8Array()).def);
  const tableDef = view.pageParts[0].name;
  expect(tableDef).toBe('TableCursor1');

  send('CreateTableCursor::CreateCursorRequest', CreateCursorRequest, { tableDef, windowSize: 20 }, 'table');
  // Creating the cursor brings no reply at once, so the count is still 1; the first update follows
  // later under the key 'table'.
  expect(bridge.replies).toHaveLength(1);
  await vi.waitUntil(() => bridge.replies.length > 1);
  expect(bridge.replies[1]?.key).toBe('table');
  const update = CursorUpdate.decode(bridge.replies[1]?.reply.value ?? new Uint8Array());
  expect(JSON.parse(update.updateInfo).rows).toHaveLength(20);
  send('DestroyCursor::DestroyCursorRequest', DestroyCursorRequest, { cursorId: tableDef }, 'end');
  expect(bridge.replies.map(({ key }) => key)).toEqual(['view', 'table', 'end']);

  // An unknown service is logged as an error and gets no reply, so the count stays at 3.
  page.app?.handleSend('ScadaController::DestroyCursor::X', [], 'none');
  expect(bridge.errors).toEqual(['Yssel | Could not find service ScadaController']);
  expect(bridge.replies).toHaveLength(3);
});
