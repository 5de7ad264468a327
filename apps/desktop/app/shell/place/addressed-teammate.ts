// The addresses under which the teammate's screen stands.
import { readQuery, replaceAddress } from '../../core/address/address-bar.ts';

export const TEAMMATE_PATH = '/teammate';

/** The same screen alone, without the app around it: for phones, and for whoever is handed over from elsewhere. */
export const TEAMMATE_WEB_GO = '/tiravel';

type Address = Pick<Location, 'pathname' | 'search'>;

/** Also at the app's own address, when it names an ask or a program has led the person there. */
export function isTeammateAddress({ pathname, search }: Address = location): boolean {
  const path = pathname.replace(/\/+$/, '');
  if (path === TEAMMATE_PATH || path === TEAMMATE_WEB_GO) return true;
  const query = readQuery(search);
  return path === '/app' && (query.has('ask') || query.get('agent') === '1');
}

export function isTeammateAlone({ pathname }: Pick<Address, 'pathname'> = location): boolean {
  return pathname.replace(/\/+$/, '') === TEAMMATE_WEB_GO;
}

/** Leads on from the address of a hand-over. No other place of the site is reached by it. */
export function followHandover(): void {
  const next = isTeammateAlone() ? readQuery(location.search).get('next') : null;
  if (next !== null) replaceAddress(/^\/tiravel(?:\?|$)/.test(next) ? next : TEAMMATE_WEB_GO);
}
