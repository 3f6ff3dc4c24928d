import ko from 'knockout';
import { Observable } from 'rxjs';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { addListTree } from '#hosts/station/console/ListTree.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { installOvelkoExtensions } from '#pelori/app/ovelkoExtensions.ts';
import type { CommandTopic } from '#pelori/commands/CommandBase.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import { AssetModel } from '#services/wire/generated/PointData.js';
import { ListDialogViewModel } from './ListDialogViewModel.ts';
import { type PinPaneState, PinPaneViewModel } from './PinPaneViewModel.ts';

const TOP = Constants.POINT_TOPLEVEL_ASSET;
/** Its details have no pane. */
const WELL = 'P1';
const EQUIPMENT = ['P1', 'P2', 'P3', 'P4'];

new StationDouble().install();
const pane = new PinPaneViewModel();
const dialog = new ListDialogViewModel();

/** The server's lists: tag names with what each list is called and holds. */
class Lists extends Map<string, { name: string; items: readonly string[] }> {
  private last = 0;

  create(name: string, items: readonly string[]): string {
    const tagName = `L${++this.last}`;
    this.set(tagName, { name, items });
    return tagName;
  }

  itemsOf(tagName: string): string {
    return textOf(this.get(tagName)?.items ?? []);
  }

  assetModel(): object {
    const leaf = (name: string) => ({ name, description: name, children: [] });
    const children = [...this].map(([tag, { items }]) => ({ ...leaf(tag), children: items.map(leaf) }));
    return {
      assets: { ...leaf(TOP), children: [{ ...leaf('Area'), children: EQUIPMENT.map(leaf) }] },
      lists: { ...leaf('$LISTMODEL'), children },
    };
  }
}

interface Display {
  context: InputContext;
  state: PinPaneState | null;
}

const textOf = (items: readonly string[]) => [...items].sort().join();

beforeEach(() => {
  installOvelkoExtensions();
  BindingsRegistry.register();
  document.body.innerHTML = `
    <select data-bind="options: equipmentLists, optionsText: getItemText, optionsValue: getOptionsItemValue,
      optionsCaption: equipmentListsCaption, valueAllowUnset: false, objectSelect: selectedList"></select>
    <div></div>`;
});
afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

test.each(Array.from({ length: 40 }, (_, index) => index + 1))(
  'a list holds what was ticked for it, whatever is late or refused, and whoever else works on it (walk %i)',
  (seed) => {
    let state = seed;
    const random = (below: number): number => {
      state = (state * 48_271) % 2_147_483_647;
      return state % below;
    };
    const oneOf = <Choice>(choices: readonly Choice[]): Choice => choices[random(choices.length)] as Choice;
    const trail: string[] = [];
    const story = () => trail.slice(-40).join('\n');

    const lists = new Lists();
    lists.create('Day', ['P1', 'P2']);
    lists.create('Night', ['P3']);

    // The rules in short. A save changes only what the operator has touched, unless they were told of more; what they
    // have saved is there, and what they haven't stays ticked. Else the pane names the list on display.
    let touched = new Set<string>();
    const mayChange = new Map<string, Set<string>>();
    const saved = new Map<string, string>();
    /** Nothing while something else decides what is ticked. */
    let unsaved: string | null = null;

    // What is asked is carried out some time later, and answered later still, in any order.
    const underWay: (() => void)[] = [];
    const answerLater = (carryOut: () => () => void) => underWay.push(() => void underWay.push(carryOut()));
    const server = new ServerDataDouble();
    const failures = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
    const operations: Record<string, (...request: never[]) => unknown> = {
      getAssetModel: () => lists.assetModel(),
      deleteEquipmentList: (tagName: string) => random(6) > 0 && lists.delete(tagName),
      updateEquipmentList(tagName: string | null, _asset: string, name: string, items: string[]) {
        if (random(6) === 0) return '';
        if (!tagName) return lists.create(name, items);
        const list = lists.get(tagName);
        if (!list) return '';
        const changed = EQUIPMENT.filter((item) => items.includes(item) !== list.items.includes(item));
        const untouched = changed.filter((item) => !mayChange.get(tagName)?.has(item));
        expect(untouched, `${tagName} gets ${items}\n${story()}`).toEqual([]);
        list.items = items;
        return tagName;
      },
    };
    const takeRequests = (): void => {
      for (const [operation, ...request] of server.calls.splice(0)) {
        const reply = request.pop() as (answer: unknown) => void;
        answerLater(() => {
          const answer = operations[operation]?.(...(request as never[]));
          return () => {
            trail.push(`${operation} ${request.join(' ')} => ${JSON.stringify(answer).slice(0, 9)}`);
            const [tagName, , , items] = request as [string, null, null, string[]];
            if (items) {
              if (!answer && saved.get(tagName) === textOf(items)) saved.delete(tagName);
              if (answer && textOf(items) === unsaved) unsaved = null;
            }
            reply(answer);
          };
        });
      }
    };
    const offer = () =>
      bus.publish(
        Constants.TOPIC_MENU_LISTS,
        [...lists].map(([point, { name }]) => ({
          command: { enabled: true, action: Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, context: { point } },
          source: { point, value1: name, value2: '' },
        })),
      );

    // Displays come late, too, or not at all, and only the one that was asked for last.
    let shown: InputContext = {};
    let next = null as Display | null;
    const past: Display[] = [];
    /** The page still asks for another display, after a while. */
    let isRefused = false;
    const goTo = (context: InputContext, state: PinPaneState | null = null) => {
      next = { context: { ...context, point: context.point ?? TOP }, state };
      bus.publish(Constants.TOPIC_NAVIGATING, next.context);
    };
    const latest = () => next?.context ?? shown;
    const isOfGoneList = () => /^L/.test(shown.point ?? '') && !lists.has(shown.point as string);
    const arrive = (): void => {
      if (!next) return;
      const { context, state } = next;
      const pointName = context.point as string;
      next = null;
      const isTold = (!shown.point || random(8) > 0) && (!pointName.startsWith('L') || lists.has(pointName));
      isRefused = !isTold;
      trail.push(`${isTold ? 'display' : 'no display'} of ${pointName}`);
      if (isTold) {
        past.push({ context: shown, state: JSON.parse(JSON.stringify(pane.getState())) });
        shown = context;
        pane.initialise({ pointName, inputContext: context });
        if (pointName !== WELL) pane.followDisplay(pointName);
        pane.restoreState(state);
        if (state) {
          touched = new Set(EQUIPMENT);
          unsaved = null;
        } else if (!pane.editing()) unsaved = null;
        bus.publish(Constants.TOPIC_ONNAVIGATE, { context, viewContext: { pointName } } as never);
      }
      const content = () => `${chosen()} ${pane.editing()} ${pane.selectedListItems()}`;
      const before = content();
      bus.publish(Constants.TOPIC_NAVIGATING, null);
      // The list before is chosen again, with what was ticked.
      if (content() === before) return;
      touched = new Set(EQUIPMENT);
      unsaved = null;
    };

    // The station's tree has its own road to the server.
    const tree = document.querySelector('div') as HTMLElement;
    let treeRequests = 0;
    const send = () =>
      new Observable((subscriber) => {
        treeRequests++;
        answerLater(() => {
          const reply = ProtoUtils.buildAnyMessage(AssetModel, 'kyv.AssetModel', lists.assetModel());
          return () => {
            treeRequests--;
            subscriber.next(reply);
          };
        });
      });
    addListTree(tree, { send } as never);
    ko.applyBindings(pane, document.body);
    const boxes = () => [...tree.querySelectorAll('input')];
    const ticked = () => textOf(EQUIPMENT.filter((_, index) => boxes()[index]?.checked));

    const chosen = () => (pane.selectedList()?.source?.point as string | undefined) ?? '';
    const press = ({ command, visible, enabled }: typeof pane.saveList): boolean => {
      if (!visible() || !enabled()) return false;
      bus.publish(command.action as CommandTopic);
      return true;
    };
    /** Displays of all equipment where the operator has saved a list, which may take their place. */
    const savedAt = new Set<InputContext>();
    const submit = (button: typeof pane.saveList): void => {
      if (!press(button)) return;
      savedAt.add(latest());
      dialog.listTitleValue(`New${random(100)}`);
      dialog.submit();
      // Who closes the dialog goes on while the server works.
      if (random(2) > 0) dialog.hide();
    };
    const inPane = {
      choose() {
        const chooser = document.querySelector('select') as HTMLSelectElement;
        const index = random(chooser.options.length);
        if (index === chooser.selectedIndex) return;
        touched = new Set();
        unsaved = null;
        chooser.selectedIndex = index;
        chooser.dispatchEvent(new Event('change'));
      },
      tick() {
        const index = random(EQUIPMENT.length);
        touched.add(EQUIPMENT[index] as string);
        const box = boxes()[index] as HTMLInputElement;
        // The page may hear a click late, or none.
        if (treeRequests > 0 || random(2) > 0) box.click();
        else {
          box.checked = !box.checked;
          box.dispatchEvent(new Event('change', { bubbles: true }));
          if (random(2) > 0) pane.select();
        }
        // A tree that is still to show something takes such a tick back.
        unsaved = treeRequests > 0 ? null : textOf(pane.selectedListItems());
      },
      clear() {
        press(pane.clearList);
        touched = new Set(EQUIPMENT);
        unsaved = treeRequests > 0 ? null : '';
      },
      save() {
        if (!press(pane.saveList)) return;
        savedAt.add(latest());
        mayChange.set(chosen(), new Set([...(mayChange.get(chosen()) ?? []), ...touched]));
        saved.set(chosen(), textOf(pane.selectedListItems()));
      },
      newList: () => submit(pane.newList),
      copyList: () => submit(pane.copyList),
      editList: () => submit(pane.editList),
      deleteList() {
        if (press(pane.deleteList)) unsaved = null;
      },
    };
    const elsewhere = {
      leave: () => goTo({ point: oneOf(['Area', WELL, TOP, ...lists.keys()]) }),
      back() {
        const display = past.pop();
        if (display) goTo(display.context, display.state);
      },
    };
    let isOperatorsTurn = false;
    const operate = (): void => {
      if (dialog.visible()) {
        dialog.hide();
        return;
      }
      const [choice, act] = oneOf(
        Object.entries({ ...(!pane.disabled() && shown.point !== WELL && inPane), ...elsewhere }),
      );
      isOperatorsTurn = true;
      act();
      isOperatorsTurn = false;
      const mark = pane.editing() ? '*' : '';
      trail.push(`${choice}: ${chosen()}${mark} ${pane.selectedListItems()} | tree ${ticked()}`);
    };
    const changedByOthers = new Set<string>();
    const falseAlarms: string[] = [];
    const somebodyElse = (): void => {
      // Others know a list no earlier than this operator.
      const offered = pane.equipmentLists().map((row) => pane.getItemPoint(row) as string);
      const tagName = oneOf(offered.filter((tag) => lists.has(tag)));
      if (underWay.length > 0 || !tagName) return;
      const { name, items } = lists.get(tagName) as { name: string; items: string[] };
      const change = random(4);
      if (change === 0) lists.set(tagName, { name: `${name}!`, items });
      if (change === 1) lists.set(tagName, { name, items: EQUIPMENT.filter(() => random(2) > 0) });
      if (change === 2) changedByOthers.add(lists.create(name, items));
      if (change >= 2) lists.delete(tagName);
      changedByOthers.add(tagName);
      saved.delete(tagName);
      if (!pane.editing()) unsaved = null;
      trail.push(`somebody else: ${tagName} ${lists.get(tagName)?.items}`);
    };

    /** Where the operator was when they deleted a list. */
    let left: InputContext | null = null;
    /** Displays that a late answer has taken away. */
    const takenFrom: InputContext[] = [];
    const subscriptions = [
      bus.subscribe(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, ({ cb }) => {
        left = latest();
        cb?.('Y');
      }),
      bus.subscribe(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, ({ command }) => {
        const display = latest();
        const context: InputContext = command.context ?? {};
        const isAnswer = !isOperatorsTurn && !context.isEditingList;
        const mayGoOn = display === left || (savedAt.has(display) && display.point === TOP);
        if (isAnswer && !mayGoOn && !String(display.point).startsWith('L')) takenFrom.push(display);
        goTo(context);
      }),
      bus.subscribe(Constants.TOPIC_SHOW_NOTIFICATION, ({ sourceId, title }) => {
        const tagName = sourceId.replace('list ', '');
        trail.push(title);
        if (!changedByOthers.has(tagName)) falseAlarms.push(title);
        mayChange.set(tagName, new Set(EQUIPMENT));
        saved.delete(tagName);
        if (lists.itemsOf(tagName) === unsaved) unsaved = null;
      }),
    ];
    onTestFinished(() => {
      for (const subscription of subscriptions) subscription.dispose();
    });

    const settle = (): void => {
      EquipmentListProvider.getAssetModel();
      do {
        takeRequests();
        while (underWay.length > 0) {
          underWay.shift()?.();
          takeRequests();
        }
        offer();
        arrive();
        takeRequests();
      } while (underWay.length > 0);
    };
    const steps = [
      ...Array(6).fill(operate),
      () => underWay.shift()?.(),
      () => underWay.shift()?.(),
      () => underWay.splice(random(3), 1)[0]?.(),
      offer,
      arrive,
      somebodyElse,
    ];
    pane.initialise({ inputContext: { clearPinPane: 'true' } });
    goTo({});
    settle();
    for (let round = 0; round < 40; round++) {
      for (let step = 0; step < 12; step++) {
        oneOf(steps)();
        takeRequests();
      }
      settle();
      const list = chosen();
      expect(
        {
          isUsable: !pane.disabled() && (!list || (lists.has(list) && pane.saveList.enabled())),
          items: textOf(pane.selectedListItems()),
          held: list && !pane.editing() ? lists.itemsOf(list) : ticked(),
          unsaved: unsaved ?? ticked(),
          named: list && !pane.editing() && shown.point !== WELL ? list : shown.point,
          isGone: isOfGoneList() && !isRefused && !pane.editing(),
          takenFrom,
          falseAlarms,
          failures: failures.mock.calls,
          lost: [...saved].filter(([tag, items]) => lists.has(tag) && lists.itemsOf(tag) !== items),
        },
        story(),
      ).toEqual({
        isUsable: true,
        items: ticked(),
        held: ticked(),
        unsaved: ticked(),
        named: shown.point,
        isGone: false,
        takenFrom: [],
        falseAlarms: [],
        failures: [],
        lost: [],
      });
    }
  },
);
