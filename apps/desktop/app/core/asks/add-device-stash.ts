// What a phone's camera has read on the person's computer: a link by which this device joins their others. Whoever opens it may
// have to sign in first: the tab keeps it until then, and its secret leaves the address at once.
import { ADD_DEVICE_PATH } from '#shared/teammate/pairing/add-device-path.ts';

const STASH_KEY = 'lx_add_device';
/** The computer waits no longer. */
const MOST_AGE_MS = 10 * 60_000;

interface Kept {
  /** The link's fragment. */
  link: string;
  at: number;
}

/** To be called before anything else reads the address. True when there was such a link, and it is kept. */
export function captureAddDevice({ location, history, sessionStorage }: Window = window): boolean {
  if (location.pathname.replace(/\/+$/, '') !== ADD_DEVICE_PATH) return false;
  const { hash: link } = location;
  history.replaceState(history.state, '', '/app/');
  return link.length > 1 && keep({ link, at: Date.now() }, sessionStorage);
}

/** The link that is to be followed in this tab. */
export function pendingAddDevice(now = Date.now()): string | null {
  return read(now)?.link ?? null;
}

export function forgetAddDevice(): void {
  try {
    sessionStorage.removeItem(STASH_KEY);
  } catch {
    // Then it was never kept.
  }
}

/** For a sign-in that clears the tab of what somebody else has left there: call the answer afterwards. */
export function carryAddDevice(): () => void {
  const kept = read(Date.now());
  return () => {
    if (kept) keep(kept, sessionStorage);
  };
}

function read(now: number): Kept | null {
  try {
    const { link, at } = JSON.parse(sessionStorage.getItem(STASH_KEY) ?? '{}') as Partial<Kept>;
    return typeof link === 'string' && typeof at === 'number' && now - at <= MOST_AGE_MS ? { link, at } : null;
  } catch {
    return null;
  }
}

function keep(kept: Kept, store: Storage): boolean {
  try {
    store.setItem(STASH_KEY, JSON.stringify(kept));
    return true;
  } catch {
    return false;
  }
}
