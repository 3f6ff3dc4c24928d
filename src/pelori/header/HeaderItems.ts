import ko from 'knockout';

/** Whatever its own template draws in the header. */
export interface HeaderItem {
  readonly VIEW_TEMPLATE_NAME: string;
}

/** The controls on the header's right side, each at most once. */
export class HeaderItems {
  readonly items = ko.observableArray<HeaderItem>();

  pushBack(viewModel: HeaderItem): void {
    if (!this.items.peek().includes(viewModel)) this.items.push(viewModel);
  }

  pushFront(viewModel: HeaderItem): void {
    if (!this.items.peek().includes(viewModel)) this.items.unshift(viewModel);
  }

  remove(viewModel: HeaderItem): void {
    this.items.remove(viewModel);
  }

  clear(): void {
    this.items.removeAll();
  }
}
