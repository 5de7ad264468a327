// The code of an invitation into a team. Whoever opens its link may have to sign in first: the tab keeps it until then, and it
// leaves the address at once.
import { tabStorage } from '../host/device-storage.ts';

/** In the fragment, so that no server on the way reads it: "https://…/i#CODE". */
const INVITE_PATH = /\/i\/?$/;
const INVITE_CODE = /^[\w-]{22,64}$/;
const STASH_KEY = 'lx_team_invite';
const MOST_AGE_MS = 24 * 60 * 60 * 1000;
/** Clocks that are set right meanwhile. */
const AHEAD_MS = 60_000;

interface InviteStash {
  /** The code, and when it was first kept. */
  c: string;
  at: number;
}

/** To be called before anything else reads the address. True when there was an invitation, and it is kept. */
export function captureMainAppInvite({ location, history, sessionStorage }: Window = window): boolean {
  try {
    const found = withoutInvite(location);
    if (!found) return false;
    if (!stashInvite(found.code, sessionStorage)) return false;
    history.replaceState(history.state, '', found.address);
    return true;
  } catch {
    return false;
  }
}

/** The code that is to be redeemed in this tab. */
export function pendingInvite(
  store: Pick<Storage, 'getItem'> | null = tabStorage(),
  now = Date.now(),
): string | null {
  return readStash(store, now)?.c ?? null;
}

/** One that is kept again gets no more time. False when it can't be kept. */
export function stashInvite(code: string, store: Storage | null = tabStorage(), now = Date.now()): boolean {
  const kept = readStash(store, now);
  const stash: InviteStash = { c: code, at: kept?.c === code ? kept.at : now };
  try {
    store?.setItem(STASH_KEY, JSON.stringify(stash));
    return store !== null;
  } catch {
    return false;
  }
}

export function clearInvite(): void {
  try {
    tabStorage()?.removeItem(STASH_KEY);
  } catch {
    // Then it was never kept.
  }
}

/** For a sign-in that clears the tab of what somebody else has left there: call the answer afterwards. */
export function carryInvite(): () => void {
  const code = pendingInvite();
  return () => {
    if (code) stashInvite(code);
  };
}

/** The app's address in place of the invitation's. */
function withoutInvite({ pathname, search, hash }: Pick<Location, 'pathname' | 'search' | 'hash'>) {
  const code = readInviteCode(pathname, hash);
  return code ? { code, address: `/app/${search}` } : null;
}

export function readInviteCode(path: string, fragment: string): string | null {
  const code = fragment.replace(/^#/, '');
  return INVITE_PATH.test(path) && INVITE_CODE.test(code) ? code : null;
}

function readStash(store: Pick<Storage, 'getItem'> | null, now: number): InviteStash | null {
  try {
    const { c, at } = JSON.parse(store?.getItem(STASH_KEY) ?? '{}') as Partial<
      Record<keyof InviteStash, unknown>
    >;
    const isRead = typeof c === 'string' && INVITE_CODE.test(c) && typeof at === 'number';
    return isRead && now - at <= MOST_AGE_MS && at - now <= AHEAD_MS ? { c, at } : null;
  } catch {
    return null;
  }
}
