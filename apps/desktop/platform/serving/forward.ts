// Sends a request of a page on to another server and its answer back, both as they come. The key of our windows stays
// here. The other server's cookies are kept under a name that no document can write, since documents share the site, and sealed.
import {
  request as httpRequest,
  type IncomingMessage,
  type OutgoingHttpHeaders,
  type ServerResponse,
} from 'node:http';
import { request as httpsRequest } from 'node:https';
import type { Duplex } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { UNREACHABLE_HEADER } from '#shared/shell/unreachable-service.ts';
import type { Forward } from '../host.ts';
import type { CookieSeal } from './cookie-seal.ts';
import { WINDOW_COOKIE } from './who-is-asking.ts';

/** Headers that belong to one connection, and what the browser says about the asking page. */
const KEPT_HERE =
  /^(connection|keep-alive|proxy-.*|te|trailer|transfer-encoding|upgrade|host|sec-fetch-.*|x-lx-window)$/;

/** What another server may not say of our own hosts: it would take the windows' key along, and what nobody has saved yet. */
const NOT_ITS_OWN = /^(?:clear-site-data|service-worker-allowed)$/;

/** `received` may change the answer's headers before they go to the page. */
export async function forwardRequest(
  incoming: IncomingMessage,
  outgoing: ServerResponse,
  to: Forward,
  cookies: CookieSeal,
  received: (headers: Headers) => void,
): Promise<void> {
  const asked = ask(incoming, to, cookies, {});
  const answer = await new Promise<IncomingMessage | null>((resolve) => {
    asked.on('response', resolve);
    asked.on('error', () => resolve(null));
    outgoing.on('close', () => asked.destroy());
    incoming.pipe(asked);
  });
  if (!answer) {
    if (outgoing.headersSent || outgoing.destroyed) return;
    outgoing.writeHead(502, { 'content-type': 'application/json', [UNREACHABLE_HEADER]: '1' });
    outgoing.end(
      JSON.stringify({ statusCode: 502, message: "The service can't be reached", error: 'Bad Gateway' }),
    );
    return;
  }
  const headers = headersOf(answer, cookies);
  received(headers);
  outgoing.writeHead(answer.statusCode ?? 502, toNodeHeaders(headers));
  // The page knows at once that its request has arrived, also when the first event is minutes away.
  if (headers.get('content-type')?.startsWith('text/event-stream')) outgoing.flushHeaders();
  await pipeline(answer, outgoing).catch(() => outgoing.destroy());
}

/** Joins a page's socket with one of the other server. */
export function forwardSocket(
  incoming: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  to: Forward,
  cookies: CookieSeal,
): void {
  const asked = ask(incoming, to, cookies, { connection: 'Upgrade', upgrade: 'websocket' });
  const end = () => {
    socket.destroy();
    asked.destroy();
  };
  asked.on('error', end);
  asked.on('response', end);
  socket.on('error', end);
  asked.on('upgrade', (answer, other, otherHead) => {
    const lines = [`HTTP/1.1 101 ${answer.statusMessage}`];
    for (let at = 0; at < answer.rawHeaders.length; at += 2) {
      const name = answer.rawHeaders[at]!;
      const value = answer.rawHeaders[at + 1]!;
      lines.push(`${name}: ${name.toLowerCase() === 'set-cookie' ? keptCookie(value, cookies) : value}`);
    }
    socket.write(`${lines.join('\r\n')}\r\n\r\n`);
    socket.write(otherHead);
    other.write(head);
    other.on('error', end);
    other.on('close', end);
    socket.on('close', end);
    other.pipe(socket).pipe(other);
  });
  asked.end();
}

function ask(incoming: IncomingMessage, to: Forward, cookies: CookieSeal, more: OutgoingHttpHeaders) {
  const url = new URL(to.forwardTo);
  const headers: OutgoingHttpHeaders = {};
  for (const [name, value] of Object.entries(incoming.headers)) {
    if (!KEPT_HERE.test(name)) headers[name] = value;
  }
  headers.cookie = cookiesFor(incoming.headers.cookie, cookies);
  for (const [name, value] of to.headers ?? []) headers[name] = value;
  if (!headers.cookie) delete headers.cookie;
  const send = url.protocol === 'https:' || url.protocol === 'wss:' ? httpsRequest : httpRequest;
  return send(url, { method: incoming.method, headers: { ...headers, ...more } });
}

/** Before the name of each cookie that the other server has set. */
const KEPT_COOKIE = '__Host-lx-';

function cookiesFor(kept = '', cookies: CookieSeal): string {
  const theirs = kept.split(';').flatMap((pair) => {
    const [name = '', sealed = ''] = pair.trim().split('=');
    if (!name.startsWith(KEPT_COOKIE) || name === WINDOW_COOKIE) return [];
    const value = cookies.open(name, sealed);
    return value === null ? [] : `${name.slice(KEPT_COOKIE.length)}=${value}`;
  });
  return theirs.join('; ');
}

function keptCookie(line: string, cookies: CookieSeal): string {
  const [pair = '', ...attributes] = line.split(';').map((part) => part.trim());
  const [, name = '', value = ''] = /^([^=]*)=?(.*)$/s.exec(pair)!;
  const own = KEPT_COOKIE + name.trim();
  const kept = attributes.filter((attribute) => !/^(?:domain|path|secure)\b/i.test(attribute));
  return [`${own}=${cookies.seal(own, value.trim())}`, ...kept, 'Path=/', 'Secure'].join('; ');
}

function headersOf(answer: IncomingMessage, cookies: CookieSeal): Headers {
  const headers = new Headers();
  for (let at = 0; at < answer.rawHeaders.length; at += 2) {
    const name = answer.rawHeaders[at]!;
    const value = answer.rawHeaders[at + 1]!;
    if (name.toLowerCase() === 'set-cookie') headers.append(name, keptCookie(value, cookies));
    else if (!KEPT_HERE.test(name.toLowerCase()) && !NOT_ITS_OWN.test(name.toLowerCase()))
      headers.append(name, value);
  }
  return headers;
}

function toNodeHeaders(headers: Headers): OutgoingHttpHeaders {
  const cookies = headers.getSetCookie();
  return { ...Object.fromEntries(headers), ...(cookies.length > 0 && { 'set-cookie': cookies }) };
}
