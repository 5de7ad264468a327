// A link by which a firm invites a client. Whoever opens it may have to sign in first: the tab keeps it until then, and its
// secret leaves the address at once.
import { CONNECT_HASH_KEY, type ConnectLink, parseConnectLink } from '#shared/asks/askable/connect-link.ts';
import { tabStorage } from '../host/device-storage.ts';

export const CONNECT_STASH_KEY = 'lx_connect_link';

/** To be called before anything else reads the address. True when there was a link, and it is kept. */
export function captureConnectLink(
  address: Pick<Location, 'hash' | 'pathname' | 'search'> | undefined = globalThis.location,
  past: Pick<History, 'state' | 'replaceState'> | undefined = globalThis.history,
  kept: Pick<Storage, 'setItem'> | null = tabStorage(),
): boolean {
  if (!address?.hash.includes(`${CONNECT_HASH_KEY}=`)) return false;
  const link = parseConnectLink(address.hash);
  try {
    past?.replaceState(past.state, '', address.pathname + address.search);
  } catch {
    // The link is taken all the same.
  }
  if (!link) return false;
  try {
    kept?.setItem(CONNECT_STASH_KEY, `${link.token}.${link.fingerprint}`);
    return kept !== null;
  } catch {
    return false;
  }
}

/** The one that waits to be accepted in this tab. */
export function pendingConnectLink(): ConnectLink | null {
  try {
    return parseConnectLink(tabStorage()?.getItem(CONNECT_STASH_KEY));
  } catch {
    return null;
  }
}

export function forgetConnectLink(): void {
  try {
    tabStorage()?.removeItem(CONNECT_STASH_KEY);
  } catch {
    // Then it was never kept.
  }
}

/** For a sign-in that clears the tab of what somebody else has left there: call the answer afterwards. */
export function carryConnectLink(): () => void {
  const link = pendingConnectLink();
  return () => {
    if (link) tabStorage()?.setItem(CONNECT_STASH_KEY, `${link.token}.${link.fingerprint}`);
  };
}
