import ko from 'knockout';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { log } from '#pelori/page/log.ts';
import { PageUrl } from '#pelori/page/PageUrl.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import { ContentViewModelBase, type StateMap } from '#pelori/sections/ContentViewModelBase.ts';

interface FrameState {
  inputContext: ViewContext['inputContext'];
}

/** Another display inside the page. Its address tells it which point and parameter it is to show. */
export class FrameViewModel extends ContentViewModelBase {
  /** What other displays call the members of a navigation's context. */
  static readonly parameterNameMappings: Readonly<Record<string, string>> = {
    point: 'CurrentPoint',
    param: 'CurrentParameter',
  };

  readonly url = ko.observable('');
  context: ViewContext | null = null;

  override initialise(
    frameDefinition: PagePart,
    stateMap?: StateMap | null,
    viewContext: ViewContext | null = null,
  ): void {
    this.context = viewContext;
    if (frameDefinition.url) {
      const { pointName, inputContext } = viewContext ?? {};
      const state = pointName ? (stateMap?.[stateKey(pointName)] as FrameState | undefined) : null;
      this.url(frameAddress(String(frameDefinition.url), state?.inputContext ?? inputContext));
    }
    log.loop`FrameViewModel::initialise | url: ${() => this.url.peek()} ${viewContext}`;
  }

  override getContext(): ViewContext | null {
    return this.context;
  }

  override saveState(stateMap: StateMap): void {
    const { pointName, inputContext } = this.context ?? {};
    if (!inputContext || !pointName) return;
    log.loop`FrameViewModel::saveState | saving state: ${inputContext}`;
    stateMap[stateKey(pointName)] = { inputContext } satisfies FrameState;
  }
}

function stateKey(pointName: string): string {
  return `frame${pointName}`;
}

/** What the navigation names replaces what the address says about it; the rest of the address stays as it is. */
function frameAddress(address: string, context: object | null | undefined): string {
  const { protocol, href } = new URL(address, document.baseURI);
  // Such an address would run as a script of this page.
  if (protocol === 'javascript:') throw new Error(`A frame can't show ${address}`);
  let url = new PageUrl(href);
  for (const [name, value] of Object.entries(context ?? {})) {
    if (!name || typeof value !== 'string') continue;
    const parameter = FrameViewModel.parameterNameMappings[name] ?? encodeURIComponent(name);
    url = url.withParameter(parameter, encodeURIComponent(value));
  }
  return url.toString();
}
