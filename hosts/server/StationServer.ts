import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { connectNodeAdapter } from '@connectrpc/connect-node';
import { from, of } from 'rxjs';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { SessionStatus, TokenStatus, UserStatus } from '#services/wire/generated/Lumeo.js';
import { MessageBusServer, type ReceivedCapsule } from './MessageBusServer.ts';
import { fileOf, redirectionOf, sendFile } from './pageFiles.ts';
import { type Answer, readableRequest, type Script, scriptedAnswer } from './Script.ts';
import { Session } from './Session.ts';

export interface StationServerOptions {
  /** 0 takes any free port. */
  port: number;
  /** The address to listen at; without one, only this machine's pages are served. */
  host?: string;
  /** Lets pages of any origin in, and takes scripts at "/station/script": for tests only. */
  scriptable?: boolean;
  /** The folder of the built pages. */
  dist?: string;
  /** The folder of what is built besides the displays, such as the operator station around them. */
  tools?: string;
}

const SESSION_LIFE_S = 1800;
const MAX_REQUEST_BYTES = 1 << 20;
const SCRIPT_ADDRESS = '/station/script';

const NOTHING = AnyUtils.packAny('google.protobuf.Empty', new Uint8Array());

/** Every user is welcome. */
const READY = AnyUtils.packAny(
  'kyv.UserStatus',
  UserStatus.encode({
    status: TokenStatus.TOKEN_OK,
    displayName: 'Operator',
    session: { status: SessionStatus.SESSION_OK },
  }),
);

const ANY_ORIGIN = new Map([
  ['Access-Control-Allow-Origin', '*'],
  ['Access-Control-Allow-Headers', '*'],
  ['Access-Control-Expose-Headers', '*'],
]);

/**
 * The control system's server, with a simulated plant behind it:
 *
 *     the message bus ──▶ `MessageBusServer` ──▶ what a test has scripted for the topic, or else the plant
 *     "/station/auth/" ──▶ `Session`              any other address ──▶ a file of the build
 */
export class StationServer {
  readonly plant = new Plant();
  private readonly answers = new Map<string, Answer>([
    ['Lumeo::AdviseUser::AdviseUser', () => of(READY)],
    ['Lumeo::KeepAlive::Empty', () => of(NOTHING)],
    ['Lumeo::Disconnect::Empty', () => of(NOTHING)],
  ]);
  private readonly bus = new MessageBusServer(() => this.connect());
  private readonly session = new Session(SESSION_LIFE_S);
  private signInPage = '';
  private awake: Promise<void> | undefined;
  private wake = (): void => {};

  private constructor(
    private readonly http: Server,
    private readonly scriptable: boolean,
    private readonly dist: string,
    private readonly tools: string,
  ) {}

  static async start({
    port,
    host = 'localhost',
    scriptable = false,
    dist = 'dist',
    tools = 'node_modules/.station',
  }: StationServerOptions): Promise<StationServer> {
    const server = new StationServer(createServer(), scriptable, dist, tools);
    const answer = connectNodeAdapter({
      routes: await server.bus.routes(),
      requestPathPrefix: '/station/data',
      readMaxBytes: MAX_REQUEST_BYTES,
      fallback: (request, response) =>
        server.serve(request as IncomingMessage, response as ServerResponse).catch((error) => {
          const missing = error.code === 'ENOENT' || error.code === 'EISDIR';
          send(response as ServerResponse, missing ? 404 : 400, {
            error: missing ? 'Not found' : error.message,
          });
        }),
    });
    server.http.on('request', async (request, response) => {
      if (scriptable) response.setHeaders(ANY_ORIGIN);
      if (scriptable && request.method === 'OPTIONS') return void response.writeHead(204).end();
      if (request.url !== SCRIPT_ADDRESS) await server.awake;
      if (!response.destroyed) answer(request, response);
    });
    await new Promise<void>((resolve, reject) => {
      server.http.once('error', reject);
      server.http.listen(port, host, resolve);
    });
    return server;
  }

  /** The server's origin; the message bus answers below its path "/station/data". */
  get url(): string {
    return `http://localhost:${(this.http.address() as AddressInfo).port}`;
  }

  /** The capsules received, oldest first. */
  get requests(): ReceivedCapsule[] {
    return this.bus.requests;
  }

  /** Answers a topic in place of the plant. */
  answer(topic: string, answer: Answer): void {
    this.answers.set(topic, answer);
  }

  /** Does what a test wrote down: see `Script`. */
  play({ answers = {}, session = {}, frozen, drop }: Script): void {
    for (const [topic, replies] of Object.entries(answers)) {
      this.answer(
        topic,
        scriptedAnswer(replies, () => this.dropConnections()),
      );
    }
    if (session.life != null) this.session.setLife(session.life);
    if (session.refused != null) this.session.refused = session.refused;
    this.signInPage = session.signInPage ?? this.signInPage;
    if (frozen != null) this.freeze(frozen);
    // A page that asks for this gets its answer first.
    if (drop) setTimeout(() => this.dropConnections(), 50);
  }

  /** Cuts every open connection; the server goes on listening. */
  dropConnections(): void {
    this.http.closeAllConnections();
  }

  async stop(): Promise<void> {
    this.bus.dispose();
    const closed = new Promise((resolve) => this.http.close(resolve));
    this.http.closeAllConnections();
    await closed;
  }

  private freeze(frozen: boolean): void {
    if (frozen) {
      this.awake = new Promise((resolve) => {
        this.wake = resolve;
      });
      // What was given up meanwhile must have time to show.
    } else setTimeout(this.wake, 50);
  }

  private connect(): MessageBus {
    const page = connectPage(this.plant);
    return {
      send: (topic, payload) => {
        const answer = this.answers.get(topic);
        return answer ? from(answer(payload)) : page.send(topic, payload, true);
      },
    };
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, search } = new URL(request.url ?? '/', this.url);
    if (this.scriptable && pathname === SCRIPT_ADDRESS) {
      if (request.method === 'POST') this.play((await json(request)) as Script);
      return send(response, 200, this.requests.map(readableRequest));
    }
    if (pathname === '/' || pathname === '/station') {
      return void response.writeHead(302, { Location: '/station/' }).end();
    }
    const isSession = pathname.startsWith('/station/auth/');
    const redirection = isSession && this.signInPage ? this.signInPage : redirectionOf(pathname);
    if (redirection) return void response.writeHead(302, { Location: withQuery(redirection, search) }).end();
    const session = isSession && this.session.answer(pathname.slice(14));
    if (session) return send(response, session.status, session.body);
    const file = fileOf(pathname, this.dist, this.tools);
    if (file) return sendFile(file, request, response);
    send(response, 404, { error: `Nothing at ${pathname}` });
  }
}

function withQuery(address: string, query: string): string {
  return address + (address.includes('?') ? query.replace('?', '&') : query);
}

/** A text is a page, a record JSON. */
function send(response: ServerResponse, status: number, body: object | string): void {
  const [type, text] =
    typeof body === 'string'
      ? ['text/html; charset=utf-8', body]
      : ['application/json', JSON.stringify(body)];
  response.writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(text);
}
