import ko from 'knockout';

export class TitleItem {
  /** Position among the titles. */
  readonly index: ko.Observable<number>;
  readonly title: ko.Observable<string>;
  readonly separatorVisible = ko.pureComputed(() => this.index() > 0);

  constructor(index: number, title: string) {
    this.index = ko.observable(index);
    this.title = ko.observable(title);
  }
}

/** The titles in the header, from the left. */
export class HeaderTitles {
  readonly items = ko.observableArray<TitleItem>();

  addToBack(title = ''): TitleItem {
    const item = new TitleItem(this.items.peek().length, title);
    this.items.push(item);
    return item;
  }

  addToFront(title = ''): TitleItem {
    const item = new TitleItem(0, title);
    this.items.unshift(item);
    this.renumber();
    return item;
  }

  remove(titleItem: TitleItem): void {
    this.items.remove(titleItem);
    this.renumber();
  }

  clear(): void {
    this.items.removeAll();
  }

  private renumber(): void {
    for (const [position, { index }] of this.items.peek().entries()) index(position);
  }
}
