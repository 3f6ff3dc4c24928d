import ko from 'knockout';
import { ContentViewModelBase } from './ContentViewModelBase.ts';

/** A section with a header and a content that opens under it; the content of a hidden section is closed. */
export class CollapsibleViewModelBase extends ContentViewModelBase {
  /** Whether the section is there at all, header included. */
  readonly sectionVisible = ko.observable(true);
  /** Whether the content is open. */
  readonly isVisible = ko.observable(false);
  readonly title = ko.observable('');
  /** Stands after the title. */
  readonly titleInfo = ko.observable('');
  /** Whether the operator may open and close the content. */
  readonly isExpandable = ko.observable(true);

  toggleVisible(): void {
    this.setVisible(!this.isVisible.peek());
  }

  /** @param notify false while the section is set up */
  setSectionVisible(value: boolean, notify = true): void {
    if (value === this.sectionVisible.peek()) return;
    this.sectionVisible(value);
    // Nobody could open the content of a section whose header does nothing.
    if (!value || !this.isExpandable.peek()) this.setVisible(value, notify);
  }

  /** @param notify false while the section is set up */
  setVisible(value: boolean, notify = true): void {
    if (value === this.isVisible.peek()) return;
    if (value) this.sectionVisible(true);
    this.isVisible(value);
    if (notify) this.onVisibleChanged(value);
  }

  /** The content was opened or closed. */
  onVisibleChanged(_isVisible: boolean): void {}
}
