import ko, { type BindingContext, type MaybeObservable } from 'knockout';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import type { AssetTreeNodeViewModel } from './AssetTreeViewModelView.ts';

type Node = AssetTreeNodeViewModel;

/** Rows that are drawn above and below what is in sight. */
const MARGIN = 5;

/**
 * Makes an element the tree below some nodes. A plant has thousands of assets: of the open rows only those are drawn that
 * are in sight in the element's parent, which scrolls. The rows are all of one height, and `kyvTreeNodeViewTemplate`
 * draws them; in it `activeNode` is the one that the keys act on.
 */
export class TreeBinding {
  static init(
    tree: HTMLElement,
    valueAccessor: () => MaybeObservable<Node | null>[],
    _allBindings: unknown,
    _viewModel: unknown,
    context: BindingContext,
  ): { controlsDescendantBindings: true } {
    const pane = tree.parentElement as HTMLElement;
    const openRows = ko.pureComputed(() => valueAccessor().flatMap((root) => rowsOf(ko.unwrap(root))));
    const drawn = ko.observable({ first: 0, end: 0 });
    const activeNode = ko.observable<Node | null>(null);

    const rowHeight = () => tree.offsetHeight / openRows.peek().length;
    /** How far the pane is scrolled past the tree's start. */
    const scrolled = () => pane.getBoundingClientRect().top - tree.getBoundingClientRect().top;
    const draw = () => {
      const count = openRows.peek().length;
      const height = rowHeight();
      const top = scrolled();
      const limit = (row: number) => Math.max(0, Math.min(row, count));
      const first = height ? limit(Math.floor(top / height) - MARGIN) : 0;
      const end = height ? limit(Math.ceil((top + pane.clientHeight) / height) + MARGIN) : 0;
      if (first === drawn.peek().first && end === drawn.peek().end) return;
      tree.style.setProperty('--first-row', String(first));
      drawn({ first, end });
    };
    const reveal = (row: number) => {
      const height = rowHeight();
      const top = row * height - scrolled();
      if (top < 0) pane.scrollTop += top;
      else if (top + height > pane.clientHeight) pane.scrollTop += top + height - pane.clientHeight;
      draw();
    };
    const activate = (node: Node | null | undefined) => {
      if (!node) return;
      activeNode(node);
      reveal(openRows.peek().indexOf(node));
    };

    const selectedRow = () =>
      openRows.peek().findLast(({ isSelected }) => isSelected.peek()) ?? openRows.peek()[0];

    /** It opens at the point on display, with what is below that; the rows may come after the pane has opened. */
    let isOpen = false;
    const open = () => {
      const wasOpen = isOpen;
      isOpen = pane.clientHeight > 0 && openRows.peek().length > 0;
      draw();
      if (!isOpen || wasOpen) return;
      pane.scrollTop = pane.scrollHeight;
      activate(selectedRow());
    };

    const size = ko.computed(() => {
      const rows = openRows();
      tree.style.setProperty('--rows', String(rows.length));
      const active = activeNode.peek();
      // Its branch was closed, or it is gone.
      if (active && !rows.includes(active)) activeNode(null);
      open();
    });
    const resizing = new ResizeObserver(open);
    resizing.observe(pane);
    ko.utils.domNodeDisposal.addDisposeCallback(tree, () => {
      size.dispose();
      resizing.disconnect();
      pane.removeEventListener('scroll', draw);
    });
    pane.addEventListener('scroll', draw, { passive: true });

    // Keys may follow at once.
    listenWhileBound(tree, 'focus', open);
    listenWhileBound(tree, 'click', ({ target }) => {
      const node = ko.dataFor(target as Element) as Node | undefined;
      if (!node || target === tree) return;
      activeNode(node);
      if ((target as Element).closest('.treeArrow')) node.toggleChildrenVisible();
      else publishCommand(node.command);
    });
    listenWhileBound<KeyboardEvent>(tree, 'keydown', (event) => {
      if (event.ctrlKey || event.altKey || event.metaKey) return;
      const rows = openRows.peek();
      const active = activeNode.peek() ?? selectedRow();
      if (active && onKey(event.key, rows, active, activate)) event.preventDefault();
    });

    ko.applyBindingAccessorsToNode(
      tree,
      {
        attr: () => ({ 'aria-activedescendant': activeNode()?.id }),
        template: () => ({
          name: 'kyvTreeNodeViewTemplate',
          foreach: openRows().slice(drawn().first, drawn().end),
        }),
      },
      context.extend({ activeNode }),
    );
    return { controlsDescendantBindings: true };
  }
}

/** The node and all below it whose parents are open. */
function rowsOf(node: Node | null, rows: Node[] = []): Node[] {
  if (!node) return rows;
  rows.push(node);
  if (node.childrenVisible()) for (const child of node.children()) rowsOf(child, rows);
  return rows;
}

/** The keys of any tree view; whether it is one of them. */
function onKey(
  key: string,
  rows: readonly Node[],
  active: Node,
  activate: (node: Node | null | undefined) => void,
): boolean {
  const position = rows.indexOf(active);
  const isParent = active.children.peek().length > 0;
  const isOpen = isParent && active.childrenVisible.peek();
  switch (key) {
    case 'ArrowDown':
      activate(rows[position + 1]);
      return true;
    case 'ArrowUp':
      activate(rows[position - 1]);
      return true;
    case 'Home':
      activate(rows[0]);
      return true;
    case 'End':
      activate(rows.at(-1));
      return true;
    case 'ArrowRight':
      if (isOpen) activate(active.children.peek()[0]);
      else if (isParent) active.toggleChildrenVisible();
      return true;
    case 'ArrowLeft':
      if (isOpen) active.toggleChildrenVisible();
      else activate(active.parent);
      return true;
    case 'Enter':
    case ' ':
      publishCommand(active.command);
      return true;
    default:
      if (key.length !== 1) return false;
      activate(nextByLetter(key.toLowerCase(), rows, position));
      return true;
  }
}

/** After the last row it starts at the top again. */
function nextByLetter(letter: string, rows: readonly Node[], position: number): Node | undefined {
  const following = [...rows.slice(position + 1), ...rows.slice(0, position)];
  return following.find(({ description }) => description.peek().toLowerCase().startsWith(letter));
}
