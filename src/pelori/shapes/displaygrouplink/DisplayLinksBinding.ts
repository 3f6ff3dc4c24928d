import ko from 'knockout';
import { log } from '#pelori/page/log.ts';

interface DisplayLinks {
  selectDisplayGroupLink(groupLink: unknown): void;
  selectDisplayLink(link: unknown): void;
}

/** Selects the display link, or the group of them, that is clicked inside the element. */
export class DisplayLinksBinding {
  static init(element: HTMLElement, valueAccessor: () => DisplayLinks): void {
    element.addEventListener('click', (event) => {
      event.preventDefault();
      DisplayLinksBinding.clickEvent(valueAccessor(), event.target as Element);
    });
  }

  static clickEvent(viewModel: DisplayLinks, clicked: Element): void {
    log.debug`DisplayLinksBinding::click | elem ${clicked.className}`;
    const group = clicked.closest('.displayLinkGroup');
    const link = clicked.closest('.displayLink');
    if (group) viewModel.selectDisplayGroupLink(ko.dataFor(group));
    else if (link) viewModel.selectDisplayLink(ko.dataFor(link));
  }
}
