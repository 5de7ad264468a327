// The addresses under which the teammate's screen stands.
import { readQuery, replaceAddress } from '../../core/address/address-bar.ts';
import { isTeammateAlone, TEAMMATE_WEB_GO } from '../../core/address/teammate-address.ts';

export const TEAMMATE_PATH = '/teammate';

type Address = Pick<Location, 'pathname' | 'search'>;

/** Also at the app's own address, when it names an ask or a program has led the person there. */
export function isTeammateAddress({ pathname, search }: Address = location): boolean {
  const path = pathname.replace(/\/+$/, '');
  if (path === TEAMMATE_PATH || path === TEAMMATE_WEB_GO) return true;
  const query = readQuery(search);
  return path === '/app' && (query.has('ask') || query.get('agent') === '1');
}

/** Leads on from the address of a hand-over. No other place of the site is reached by it. */
export function followHandover(): void {
  const next = isTeammateAlone() ? readQuery(location.search).get('next') : null;
  if (next !== null) replaceAddress(/^\/tiravel(?:\?|$)/.test(next) ? next : TEAMMATE_WEB_GO);
}
