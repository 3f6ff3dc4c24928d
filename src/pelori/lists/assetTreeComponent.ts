import ko, { type Observable } from 'knockout';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { AssetTreeNodeViewModel } from './AssetTreeViewModelView.ts';

type Node = AssetTreeNodeViewModel;

const NAME = 'assetTree';
/** Rows that are drawn above and below what is in sight. */
const MARGIN = 5;

/** Lets a page name the tree in a `component` binding, with its roots as parameters. */
export function registerAssetTree(): void {
  if (ko.components.isRegistered(NAME)) return;
  ko.components.register(NAME, {
    synchronous: true,
    template: '<!-- ko template: { name: "kyvTreeNodeViewTemplate", foreach: rows } --><!-- /ko -->',
    viewModel: {
      createViewModel: (
        roots: readonly Observable<Node | null>[],
        { element }: { element: globalThis.Node },
      ) => new AssetTree(roots, element as HTMLElement),
    },
  });
}

/**
 * Draws the tree below some nodes. A plant has thousands of assets: of the open rows only those are drawn that are in
 * sight in the element's parent, which scrolls. The rows are all of one height.
 */
class AssetTree {
  /** The node that the keys act on. */
  readonly activeNode = ko.observable<Node | null>(null);
  private readonly openRows: ko.PureComputed<Node[]>;
  private readonly drawn = ko.observable({ first: 0, end: 0 });
  /** The open rows that are drawn. */
  readonly rows = ko.pureComputed(() => this.openRows().slice(this.drawn().first, this.drawn().end));

  private readonly pane: HTMLElement;
  private isOpen = false;
  /** The pane is on the screen, with rows or without. */
  private isShown = false;
  private readonly listening = new AbortController();
  private readonly resizing = new ResizeObserver(() => this.onResize());
  private readonly following: ko.Computed<void>[];

  constructor(
    roots: readonly Observable<Node | null>[],
    private readonly tree: HTMLElement,
  ) {
    this.pane = tree.parentElement as HTMLElement;
    this.openRows = ko.pureComputed(() => roots.flatMap((root) => rowsOf(root())));
    this.following = [
      ko.computed(() => this.resize(this.openRows())),
      ko.computed(() => writeAttribute(tree, 'aria-activedescendant', this.activeNode()?.id ?? null)),
    ];
    this.resizing.observe(this.pane);
    const { signal } = this.listening;
    this.pane.addEventListener('scroll', () => this.draw(), { passive: true, signal });
    // Keys may follow at once, and need a node to act on.
    tree.addEventListener('focus', () => this.open(), { signal });
    tree.addEventListener('click', ({ target }) => this.onClick(target as Element), { signal });
    tree.addEventListener('keydown', (event) => this.onKeyDown(event), { signal });
  }

  dispose(): void {
    for (const computed of this.following) computed.dispose();
    this.resizing.disconnect();
    this.listening.abort();
  }

  private resize(rows: readonly Node[]): void {
    this.tree.style.setProperty('--rows', String(rows.length));
    this.tree.classList.toggle('hasNoRows', rows.length === 0);
    const active = this.activeNode.peek();
    // The active node's branch was closed, or the node is gone.
    if (active && !rows.includes(active)) this.activeNode(null);
    // The browser would lay the page out to measure none.
    if (rows.length > 0 || this.drawn.peek().end > 0) this.open();
  }

  private onResize(): void {
    const wasShown = this.isShown;
    this.isShown = this.pane.clientWidth > 0;
    // The server may have been silent when the page began.
    if (this.isShown && !wasShown && !this.openRows.peek().length) EquipmentListProvider.getAssetModel();
    this.open();
  }

  /** At first the point on display is in sight, with what is below it. The rows may come after the pane has opened. */
  private open(): void {
    const wasOpen = this.isOpen;
    this.isOpen = this.pane.clientHeight > 0 && this.openRows.peek().length > 0;
    this.draw();
    if (!this.isOpen || wasOpen) return;
    this.pane.scrollTop = this.pane.scrollHeight;
    this.activate(this.selectedRow());
  }

  private draw(): void {
    const count = this.openRows.peek().length;
    const height = this.rowHeight();
    const top = this.scrolled();
    const limit = (row: number) => Math.max(0, Math.min(row, count));
    const first = height ? limit(Math.floor(top / height) - MARGIN) : 0;
    const end = height ? limit(Math.ceil((top + this.pane.clientHeight) / height) + MARGIN) : 0;
    if (first === this.drawn.peek().first && end === this.drawn.peek().end) return;
    this.tree.style.setProperty('--first-row', String(first));
    this.drawn({ first, end });
  }

  private rowHeight(): number {
    return this.tree.offsetHeight / this.openRows.peek().length;
  }

  /** How far the pane is scrolled past the tree's start. */
  private scrolled(): number {
    return this.pane.getBoundingClientRect().top - this.tree.getBoundingClientRect().top;
  }

  private selectedRow(): Node | undefined {
    const rows = this.openRows.peek();
    return rows.findLast(({ isSelected }) => isSelected.peek()) ?? rows[0];
  }

  private activate(node: Node | null | undefined): void {
    if (!node) return;
    this.activeNode(node);
    const { pane } = this;
    const height = this.rowHeight();
    const top = this.openRows.peek().indexOf(node) * height - this.scrolled();
    if (top < 0) pane.scrollTop += top;
    else if (top + height > pane.clientHeight) pane.scrollTop += top + height - pane.clientHeight;
    this.draw();
  }

  private onClick(target: Element): void {
    const node = ko.dataFor(target) as Node | undefined;
    if (!node || target === this.tree) return;
    this.activeNode(node);
    if (target.closest('.treeArrow')) node.toggleChildrenVisible();
    else publishCommand(node.command);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const active = this.activeNode.peek() ?? this.selectedRow();
    const activate = (node: Node | null | undefined) => this.activate(node);
    if (active && onKey(event.key, this.openRows.peek(), active, activate)) event.preventDefault();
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
