// Who may ask the hosts of this program's own windows.
//
// Every program and every web page of this computer can reach our port, and documents are same-site with the app, so
// a browser sends the app's cookies with a document's requests. Hence two things must hold for a request to an app
// host: it carries the key, and the browser says that it comes from that very host or from the person.
//
// The key is a cookie. Its prefix keeps documents from writing one in its place, HttpOnly from reading it. Our windows
// get it from the program; a browser tab gets it from an address that works once.
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/**
 * The key's name. Cookies don't know ports, and one browser may show several programs: each has a name of its own.
 * No hyphen follows, as that marks the cookies of the hosted service.
 */
export const keyCookieName = (port: number | string): string => `__Host-lx${port}`;
/**
 * Longer than any run of the program. A browser forgets cookies without an end while its last window closes, and
 * refuses them to what the page saves just then.
 */
export const KEY_LASTS_S = 400 * 24 * 3600;
/** Says which of our windows asks for its very first page. */
export const WINDOW_COOKIE = '__Host-lx-window';
/** In the start address of a plain browser tab. */
export const ONCE_PARAMETER = 'lxkey';

export type Verdict =
  | 'may ask'
  /** It doesn't come from one of our windows or tabs. */
  | 'no key'
  /** Another page, such as a document, made the browser ask. */
  | 'for another page';

export class WindowKeys {
  /** Made anew at each start. */
  readonly key = randomBytes(32).toString('base64url');
  readonly #cookie: string;
  #once = new Set<string>();

  constructor(port: number) {
    this.#cookie = keyCookieName(port);
  }

  /** The Set-Cookie line that gives a browser the key. */
  get setCookie(): string {
    return `${this.#cookie}=${this.key}; Path=/; Max-Age=${KEY_LASTS_S}; Secure; HttpOnly; SameSite=Strict`;
  }

  judge(headers: IncomingHttpHeaders): Verdict {
    if (!sameText(cookieOf(headers, this.#cookie) ?? '', this.key)) return 'no key';
    const site = headers['sec-fetch-site'];
    return site === 'same-origin' || site === 'none' ? 'may ask' : 'for another page';
  }

  /** The same for a socket's handshake, where the browser names the asking page instead. */
  judgeSocket(headers: IncomingHttpHeaders): Verdict {
    if (!sameText(cookieOf(headers, this.#cookie) ?? '', this.key)) return 'no key';
    return headers.origin === `http://${headers.host}` ? 'may ask' : 'for another page';
  }

  makeOnce(): string {
    const once = randomBytes(24).toString('base64url');
    this.#once.add(once);
    return once;
  }

  spendOnce(once: string): boolean {
    return this.#once.delete(once);
  }
}

export function cookieOf(headers: IncomingHttpHeaders, name: string): string | null {
  for (const pair of (headers.cookie ?? '').split(';')) {
    const at = pair.indexOf('=');
    if (at > 0 && pair.slice(0, at).trim() === name) return pair.slice(at + 1).trim();
  }
  return null;
}

function sameText(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)];
  return left.length === right.length && timingSafeEqual(left, right);
}
