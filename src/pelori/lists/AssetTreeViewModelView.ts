import ko from 'knockout';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { Asset, AssetModel } from '#services/wire/generated/PointData.js';

type Node = AssetTreeNodeViewModel;

/** An asset, a list or an equipment in it. */
export class AssetTreeNodeViewModel {
  private static lastId = 0;

  /** Names the node's row in the page. */
  readonly id = `assetTreeNode${++AssetTreeNodeViewModel.lastId}`;
  /** Depth in the tree; the root's is 1. */
  readonly level: number;
  /** The tag name. */
  readonly name: ko.Observable<string>;
  readonly description = ko.observable('');
  readonly command = { command: new CommandConfig() };
  readonly childrenVisible = ko.observable(true);
  readonly children = ko.observableArray<Node>();
  /** The node's point is on display. */
  readonly isSelected = ko.observable(false);

  constructor(
    asset: Asset,
    readonly icon: string,
    readonly parent: Node | null = null,
  ) {
    this.level = (parent?.level ?? 0) + 1;
    this.name = ko.observable(asset.name);
    this.command.command.action = Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
    this.command.command.context = { point: asset.name };
    this.update(asset);
  }

  /** Keeps the nodes that go on, each as the operator left it. */
  update({ description, children }: Asset): void {
    this.description(description);
    const previous = this.children.peek();
    const known = new Map(previous.map((node) => [node.name.peek(), node]));
    const nodes = children.map((child) => {
      const node = known.get(child.name);
      if (!node) return new AssetTreeNodeViewModel(child, this.icon, this);
      known.delete(child.name);
      node.update(child);
      return node;
    });
    if (nodes.length !== previous.length || nodes.some((node, index) => node !== previous[index])) {
      this.children(nodes);
    }
  }

  toggleChildrenVisible(): void {
    this.childrenVisible(!this.childrenVisible.peek());
  }
}

/** The trees of the header's asset drop-down: the operators' equipment lists, and the plant. */
export class AssetTreeViewModelView {
  readonly assets = ko.observable<Node | null>(null);
  readonly lists = ko.observable<Node | null>(null);
  /** Tag name of the point on display. */
  readonly currentSelection = ko.observable<string | null>(null);

  constructor() {
    bus.subscribe(Constants.EVENT_ASSETMODEL_CHANGED, (model) => this.processAssetModel(model));
    bus.subscribe(Constants.TOPIC_ONNAVIGATE, ({ context }) =>
      this.processSelection((context?.point as string | undefined) ?? null),
    );
  }

  processAssetModel({ assets, lists }: AssetModel): void {
    this.assets(updateTree(this.assets.peek(), assets, 'asset.png'));
    this.lists(updateTree(this.lists.peek(), lists, 'list.png'));
    this.processSelection(this.currentSelection.peek());
  }

  processSelection(currentPoint: string | null): void {
    this.currentSelection(currentPoint);
    for (const root of [this.assets.peek(), this.lists.peek()]) if (root) this.select(root, currentPoint);
  }

  /** Marks the point on display in a branch, wherever it stands: an equipment can have several places. */
  select(node: Node, currentPoint: string | null): void {
    node.isSelected(node.name.peek() === currentPoint);
    for (const child of node.children.peek()) this.select(child, currentPoint);
  }
}

function updateTree(root: Node | null, asset: Asset | null, icon: string): Node | null {
  if (!asset || root?.name.peek() !== asset.name) return asset && new AssetTreeNodeViewModel(asset, icon);
  root.update(asset);
  return root;
}
