// Which pages of a browser may ask the app's host. Cookies don't know ports, and documents are same-site with the app: what
// another page asks for would be done in the name of whoever is signed in here. The browser says who asks; programs, the
// desktop's main process among them, don't.
import type { IncomingHttpHeaders } from 'node:http';
import { SERVICE_APP_HOST, SERVICE_PHONE_HOST, SERVICE_TEAMMATE_HOST } from '#shared/shell/local-hosts.ts';
import { choicePage } from './choice-page.ts';
import { refusal } from './refusal.ts';

/** Where browsers have the app. */
const OPENED_AT: readonly string[] = [SERVICE_APP_HOST, SERVICE_TEAMMATE_HOST, SERVICE_PHONE_HOST];
/** Where the service answers: programs ask at the number. */
const APP_HOSTS: readonly string[] = [...OPENED_AT, '127.0.0.1', 'localhost'];

/**
 * The answer to a page that may not ask, and to whoever opens the app at another of its hosts than its own. Null when the
 * request may go on.
 */
export function turnedAway(request: Request): Response | null {
  const { method, headers, url } = request;
  const address = new URL(url);
  if (!APP_HOSTS.includes(address.hostname)) return null;
  const isOpened = method === 'GET' && headers.get('sec-fetch-dest') === 'document';
  if (isOpened && !OPENED_AT.includes(address.hostname)) {
    address.hostname = SERVICE_APP_HOST;
    return new Response(null, {
      status: 307,
      headers: { Location: address.href, 'Cache-Control': 'no-store' },
    });
  }
  const site = headers.get('sec-fetch-site') ?? '';
  if (site !== 'same-site' && site !== 'cross-site') return null;
  // Whoever merely follows a link has decided nothing yet.
  if (isOpened && address.pathname.startsWith('/sign-in/')) return askedFirst(address);
  // To another site's pages the browser gives no cookies.
  const mayAsk = isOpened || (method === 'GET' && site === 'cross-site');
  return mayAsk ? null : refusal(403, 'Another page asks for this');
}

/** The same for a socket's handshake, where the browser names the asking page instead. */
export function mayOpenSocket({ origin, host = '' }: IncomingHttpHeaders): boolean {
  const isApp = APP_HOSTS.includes(host.replace(/:\d+$/, '').toLowerCase());
  return isApp && (origin === undefined || origin === `http://${host}`);
}

function askedFirst({ href }: URL): Response {
  const { body, headers } = choicePage(
    'Another page led here',
    'It wants to sign you in to the development service.',
    [{ href, label: 'Sign in' }],
  );
  return new Response(body, { status: 403, headers });
}
