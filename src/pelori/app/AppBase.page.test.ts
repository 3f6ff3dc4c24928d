import ko from 'knockout';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { ServerDataProxy } from '#pelori/data/ServerDataProxy.ts';
import { bus } from '#pelori/page/Bus.ts';
import type { PageUrl, QueryValues } from '#pelori/page/PageUrl.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { CorvaneServicesEvent } from '#services/utils/CorvaneServicesEvent.ts';
import { AppBase, type RootViewModel } from './AppBase.ts';

class TestApp extends AppBase {
  readonly steps: string[] = [];
  query: QueryValues | undefined;

  constructor(private readonly failing = '') {
    super({ isInDegradedMode: ko.observable(false) } satisfies RootViewModel);
  }

  withoutServerData(): this {
    this._isServerDataProviderReady = true;
    return this;
  }

  protected override processUrlParameters(_uri: PageUrl, query: QueryValues): void {
    this.query = query;
    this.note('url');
  }
  protected override initialise(): void {
    this.enableDetectConsoleDegraded();
    this.note('initialise');
  }
  protected override afterDomReady(): void {
    this.note('document');
  }
  protected override startup(): void {
    this.note('startup');
  }
  protected override shutdown(): void {
    this.note('shutdown');
  }

  private note(step: string): void {
    this.steps.push(step);
    if (step === this.failing) throw new Error(`No ${step}`);
  }
}

let proxy: ServerDataProxy;
let events: Subject<CorvaneServicesEvent>;
let isLoaded = false;

beforeEach(() => {
  isLoaded = false;
  events = new Subject();
  proxy = { isLoaded: () => isLoaded, events } as unknown as ServerDataProxy;
  vi.spyOn(ServerDataProvider, 'proxy').mockImplementation(() => proxy);
});
afterEach(() => vi.restoreAllMocks());

const ready = () => events.next({ message: 'Ready' } as CorvaneServicesEvent);

function run(app: TestApp): string[] {
  app.run();
  return app.steps;
}

test('starts within the call when the document and the server are ready, else with the last of them', () => {
  isLoaded = true;
  expect(run(new TestApp())).toEqual(['url', 'initialise', 'document', 'startup']);

  isLoaded = false;
  const steps = run(new TestApp());
  expect(steps).toEqual(['url', 'initialise', 'document']);
  ready();
  ready();
  expect(steps).toEqual(['url', 'initialise', 'document', 'startup']);

  vi.spyOn(document, 'readyState', 'get').mockReturnValue('loading');
  const early = run(new TestApp());
  ready();
  expect(early).toEqual(['url', 'initialise']);
  document.dispatchEvent(new Event('DOMContentLoaded'));
  expect(early).toEqual(['url', 'initialise', 'document', 'startup']);
});

test('a page that needs no server data starts with its document and leaves the server alone', () => {
  expect(run(new TestApp().withoutServerData())).toEqual(['url', 'initialise', 'document', 'startup']);
  expect(ServerDataProvider.proxy).not.toHaveBeenCalled();
});

test.each([
  { failing: 'initialise', steps: ['url', 'initialise'] },
  { failing: 'document', steps: ['url', 'initialise', 'document', 'shutdown'] },
  { failing: 'startup', steps: ['url', 'initialise', 'document', 'startup', 'shutdown'] },
])('a failure in $failing is logged, and the page still shuts down once', ({ failing, steps }) => {
  isLoaded = true;
  const log = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const done = run(new TestApp(failing));
  ready();
  window.dispatchEvent(new Event('pagehide'));
  window.dispatchEvent(new Event('unload'));
  expect(done).toEqual(steps);
  expect(log).toHaveBeenCalledOnce();
});

test('only its own connection degrades the page', () => {
  const app = new TestApp();
  app.run();
  const change = (connected: boolean, caller: ServerDataProxy) =>
    bus.publish(ServerDataProvider.EVENT_CONNECTIONCHANGED, { connected, caller });
  change(false, proxy);
  expect(app.rootViewModel.isInDegradedMode()).toBe(false);
  ready();
  change(false, {} as ServerDataProxy);
  expect(app.rootViewModel.isInDegradedMode()).toBe(false);
  change(false, proxy);
  expect(app.rootViewModel.isInDegradedMode()).toBe(true);
  change(true, proxy);
  expect(app.rootViewModel.isInDegradedMode()).toBe(false);
});

test('marks the page whose data are old because its connection is lost', () => {
  run(new TestApp());
  ready();
  expect(document.body.matches('.disconnected')).toBe(false);
  events.next({ message: 'Disconnected' } as CorvaneServicesEvent);
  expect(document.body.matches('.disconnected')).toBe(true);
  document.body.classList.remove('disconnected');
});

test('reads the query whatever its case', () => {
  const address = location.href;
  const initialise = vi.spyOn(PeloriFunctionalLogger, 'initialise').mockReturnValue();
  history.replaceState(null, '', '?LogConsole&LogToPlugin=&DebugLevel=100&View=Trend%20One');
  const app = new TestApp();
  app.run(false);
  history.replaceState(null, '', address);
  expect(initialise).toHaveBeenCalledWith(100, false, true);
  expect(app.query?.get('view')).toBe('trend one');
  expect(app.steps).toEqual(['url', 'initialise']);
});
