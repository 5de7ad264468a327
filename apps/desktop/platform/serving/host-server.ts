// The one server behind all windows: it finds the host that a request names, sees who is asking, and lets the main
// process answer. Pages served to windows get their bridge script here.
import { randomBytes } from 'node:crypto';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { WebSocketServer } from 'ws';
import { WINDOW_ENDED } from '#shared/shell/window-ended.ts';
import type { AnswerRequest, Partition, RequestFilter, ServedHost } from '../host.ts';
import type { ChannelAnswers } from '../messages/channel-answers.ts';
import { LINE_PATH } from '../messages/line-protocol.ts';
import { WindowLines } from '../messages/window-lines.ts';
import type { PageContents } from '../windows/page-contents.ts';
import { withBridge } from './bridge-page.ts';
import type { CookieSeal } from './cookie-seal.ts';
import { forwardRequest, forwardSocket } from './forward.ts';
import { noticePage } from './notice-page.ts';
import { isOwnConnection } from './own-connections.ts';
import { addressOf, requestTypeOf, sendResponse, toRequest } from './web-messages.ts';
import { ONCE_PARAMETER, type Verdict, WindowKeys } from './who-is-asking.ts';

const SAVING_TAKES_MS = 5_000;
const QUIET_MS = 500;
/** In letters; the app's own cookies have a few hundred. */
const MANY_COOKIES = 8_000;
const LONGEST_MESSAGE = 256 * 1024 * 1024;

export interface HostServerOptions {
  port: number;
  answers: ChannelAnswers;
  /** The window that a page is served to. */
  contentsOf: (incoming: IncomingMessage, partition: Partition) => PageContents | null;
  /** The partition's window that was used last. */
  lastContents: (partition: Partition) => PageContents | null;
  /** Puts the cookies of our windows in order; true when one of them had lost its key. */
  mendCookies: (url: string) => Promise<boolean>;
  /** For those that other servers set. */
  cookies: CookieSeal;
  /** Answers what comes before all hosts: hand-overs, and the first address of a new window. */
  first: (incoming: IncomingMessage, outgoing: ServerResponse) => boolean;
}

export class HostServer {
  readonly keys: WindowKeys;
  readonly #options: HostServerOptions;
  readonly #hosts: { host: ServedHost; answer: AnswerRequest }[] = [];
  readonly #filters: { partition: Partition; filter: RequestFilter }[] = [];
  readonly #lines: WindowLines;
  readonly #waiting: (() => void)[] = [];
  #sockets: Promise<WebSocketServer> | null = null;
  /** Requests in which a page sends something, and when the last one ended. */
  #sending = 0;
  #lastSent = 0;

  constructor(options: HostServerOptions) {
    this.#options = options;
    this.keys = new WindowKeys(options.port);
    this.#lines = new WindowLines(options.answers);
  }

  attach(server: Server): void {
    // A browser may ask again on an old connection at the very moment when we close it: keep them open for long.
    server.keepAliveTimeout = 10 * 60_000;
    server.requestTimeout = 0;
    server.on('request', (incoming, outgoing) => {
      if (!isOwnConnection(incoming.socket)) return void incoming.socket.destroy();
      if (incoming.method !== 'GET') this.#follow(outgoing);
      this.#answer(incoming, outgoing).catch((error) => {
        console.error('[host] a request failed:', String(error?.message ?? error).slice(0, 200));
        if (!outgoing.headersSent) outgoing.writeHead(500);
        outgoing.end();
      });
    });
    server.on('upgrade', (incoming, socket, head) => {
      if (!isOwnConnection(incoming.socket)) return void socket.destroy();
      socket.on('error', () => socket.destroy());
      this.#upgrade(incoming, socket, head).catch(() => socket.destroy());
    });
  }

  /** Loads what the lines need; the first window's browser takes longer to start. */
  prepareLines(): Promise<WebSocketServer> {
    this.#sockets ??= import('ws').then(
      (ws) => new ws.WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE }),
    );
    return this.#sockets;
  }

  serve(host: ServedHost, answer: AnswerRequest): void {
    this.#hosts.push({ host, answer });
    for (const look of this.#waiting.splice(0)) look();
  }

  /** Resolves as soon as somebody answers for the address's host: windows open while the program still starts. */
  async whenServing(url: string): Promise<void> {
    while (!this.#find(new URL(url).host)) await new Promise<void>((look) => this.#waiting.push(look));
  }

  /** Resolves when for half a second no page has been sending anything; at the latest after a few seconds. */
  async whenSaved(): Promise<void> {
    const from = performance.now();
    for (let now = from; now < from + SAVING_TAKES_MS; now = performance.now()) {
      if (this.#sending === 0 && now - Math.max(from, this.#lastSent) > QUIET_MS) return;
      await wait(50, null, { ref: false });
    }
  }

  filter(partition: Partition, filter: RequestFilter): void {
    this.#filters.push({ partition, filter });
  }

  /** What the partition's filters say about a request. Null asks the filters of all partitions. */
  judge(partition: Partition | null, request: Parameters<NonNullable<RequestFilter['before']>>[0]) {
    for (const one of this.#filters) {
      if (partition !== null && one.partition !== partition) continue;
      const said = one.filter.before?.(request);
      if (said) return said;
    }
    return undefined;
  }

  #follow(outgoing: ServerResponse): void {
    this.#sending++;
    outgoing.on('close', () => {
      this.#sending--;
      this.#lastSent = performance.now();
    });
  }

  async #answer(incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
    if (this.#options.first(incoming, outgoing)) return;
    const found = this.#find(incoming.headers.host);
    const origin = `http://${incoming.headers.host}`;
    const url = addressOf(incoming, origin);
    if (!found || !url) return sendResponse(new Response('There is nothing here', { status: 421 }), outgoing);

    const destination = String(incoming.headers['sec-fetch-dest'] ?? 'empty');
    if (found.host.windowsOnly) {
      const started = this.#startTab(incoming, url);
      if (started) return sendResponse(started, outgoing);
      const verdict = this.keys.judge(incoming.headers);
      const hasMany = (incoming.headers.cookie?.length ?? 0) > MANY_COOKIES;
      if ((verdict === 'no key' || hasMany) && (await this.#options.mendCookies(url).catch(() => false)))
        return sendResponse(new Response(null, { status: 307, headers: { location: url } }), outgoing);
      if (verdict !== 'may ask') return sendResponse(refusal(verdict, url, destination), outgoing);
    }

    const type = requestTypeOf(destination);
    const { partition } = found.host;
    const said = this.judge(partition, { url, method: incoming.method ?? 'GET', type });
    if (said === 'cancel') return void outgoing.destroy();
    if (said) return sendResponse(Response.redirect(said.redirect, 307), outgoing);

    const request = toRequest(incoming, origin)!;
    const answer = await found.answer(request, { host: hostName(incoming.headers.host), destination });
    if ('forwardTo' in answer) {
      return forwardRequest(incoming, outgoing, answer, this.#options.cookies, (headers) =>
        this.#received(found.host, url, type, headers),
      );
    }
    const isPage = destination === 'document' && isOwnPage(answer.headers);
    const contents = isPage ? this.#options.contentsOf(incoming, partition) : null;
    return sendResponse(contents ? await this.#bridged(answer, url, found.host, contents) : answer, outgoing);
  }

  async #upgrade(incoming: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    const found = this.#find(incoming.headers.host);
    const origin = `http://${incoming.headers.host}`;
    const url = addressOf(incoming, origin);
    if (!found || !url) return void socket.destroy();
    if (found.host.windowsOnly && this.keys.judgeSocket(incoming.headers) !== 'may ask') return refuse(socket);

    const { pathname, searchParams } = new URL(url);
    if (pathname === LINE_PATH) {
      const line = found.host.windowsOnly ? this.#lines.admit(searchParams, origin) : null;
      if (!line) return refuse(socket);
      const sockets = await this.prepareLines();
      return sockets.handleUpgrade(incoming, socket, head, (webSocket) => line.open(webSocket));
    }
    if (this.judge(found.host.partition, { url, method: 'GET', type: 'socket' })) return refuse(socket);
    const headers = Object.entries(incoming.headers).map(([name, value]) => [name, String(value)]);
    const answer = await found.answer(new Request(url, { headers: headers as [string, string][] }), {
      host: hostName(incoming.headers.host),
      destination: 'websocket',
    });
    if ('forwardTo' in answer) return forwardSocket(incoming, socket, head, answer, this.#options.cookies);
    refuse(socket);
  }

  /** The address that was printed for a plain tab: it gives the tab its key, once, and goes away. */
  #startTab(incoming: IncomingMessage, url: string): Response | null {
    const address = new URL(url);
    const once = address.searchParams.get(ONCE_PARAMETER);
    if (once === null || incoming.headers['sec-purpose']) return null;
    address.searchParams.delete(ONCE_PARAMETER);
    const headers = new Headers({ location: address.href, 'cache-control': 'no-store' });
    if (this.keys.spendOnce(once)) headers.set('set-cookie', this.keys.setCookie);
    return new Response(null, { status: 302, headers });
  }

  async #bridged(page: Response, url: string, host: ServedHost, contents: PageContents): Promise<Response> {
    const { bridge, channels } = host;
    if (!bridge || !channels) return page;
    const ticket = this.#lines.ticketFor({ origin: new URL(url).origin, url, contents, channels });
    const nonce = randomBytes(16).toString('base64');
    const html = withBridge(await page.text(), await bridge(), ticket, nonce);
    const headers = new Headers(page.headers);
    const policy = headers.get('content-security-policy');
    if (policy) headers.set('content-security-policy', policy.replace('script-src', `$& 'nonce-${nonce}'`));
    headers.set('cache-control', 'no-store');
    for (const name of ['content-length', 'content-encoding', 'etag', 'last-modified']) headers.delete(name);
    return new Response(html, { status: page.status, headers });
  }

  #received(host: ServedHost, url: string, type: ReturnType<typeof requestTypeOf>, headers: Headers): void {
    const contentsId = this.#options.lastContents(host.partition)?.id ?? 0;
    for (const { partition, filter } of this.#filters) {
      if (partition === host.partition) filter.received?.({ url, type, contentsId, headers });
    }
  }

  #find(host: string | undefined) {
    const name = hostName(host);
    return host === `${name}:${this.#options.port}` ? this.#hosts.find((one) => one.host.is(name)) : undefined;
  }
}

function hostName(host = ''): string {
  return host.replace(/:\d+$/, '').toLowerCase();
}

/** Below the app's hosts lie people's files, too. They are shut off, and get no line. */
function isOwnPage(headers: Headers): boolean {
  const isShutOff = /(?:^|[;,])\s*sandbox\b/i.test(headers.get('content-security-policy') ?? '');
  return !isShutOff && Boolean(headers.get('content-type')?.startsWith('text/html'));
}

function refuse(socket: Duplex): void {
  socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
}

function refusal(verdict: Exclude<Verdict, 'may ask'>, url: string, destination: string): Response {
  if (destination !== 'document') {
    return Response.json(verdict === 'no key' ? { code: WINDOW_ENDED } : {}, { status: 403 });
  }
  if (verdict === 'no key') {
    const text = 'Use its own window, or start it again and open the address that it prints.';
    return noticePage(403, 'This page opens in Lumivex only', text);
  }
  const link = { href: url, text: 'Open it in Lumivex' };
  return noticePage(403, 'Another page led here', 'Go on if you meant to.', link);
}
