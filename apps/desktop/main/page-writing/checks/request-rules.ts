// Where a page may send what people enter.
import { pageRule } from './rule.ts';

const OWN_DOMAIN = 'localhost';

/** In the order in which their findings are told. */
const REQUESTS: [kind: string, pattern: RegExp][] = [
  ['fetch', /\bfetch\s*\(\s*["'`]([^"'`]*)/gi],
  ['sendBeacon', /\bsendBeacon\s*\(\s*["'`]([^"'`]*)/gi],
  ['WebSocket', /\bnew\s+WebSocket\s*\(\s*["'`]([^"'`]*)/gi],
  ['XHR', /\.\s*open\s*\(\s*["'][a-z]+["']\s*,\s*["'`]([^"'`]*)/gi],
  ['form action', /<form\b[^>]*?\saction\s*=\s*["']([^"']*)/gi],
];

export const cspNoExternalSend = pageRule(
  'csp-no-external-send',
  'csp',
  {
    description: 'What people enter stays with the service.',
    forbid: 'Requests to hosts of others that are written into the page.',
  },
  (content) =>
    REQUESTS.flatMap(([kind, pattern]) => {
      const hosts = [...content.matchAll(pattern)].flatMap(([, address = '']) => foreignHost(address) ?? []);
      return [...new Set(hosts)].map((host) => ({
        message: `${kind} to off-domain host ${host} — a cross-origin request; user data must never be sent outside *.${OWN_DOMAIN}`,
        hint: 'use a same-origin path, or save via data-lx-save; read external data through a runtime proxy source, never a raw off-domain request',
      }));
    }),
);

/** Null for an address without a host, and for one of the service's own. */
export function foreignHost(address: string): string | null {
  const [, host] = /^\s*(?:(?:https?|wss?):)?\/\/(?:[^/?#@\s]*@)?([^/?#:\s$]+)/i.exec(address) ?? [];
  const name = host?.toLowerCase();
  return !name || name === OWN_DOMAIN || name.endsWith(`.${OWN_DOMAIN}`) ? null : name;
}
