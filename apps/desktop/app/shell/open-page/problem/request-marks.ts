// Which pages somebody has asked for access to from this device, so that they aren't offered to ask again at once.

export const SENT_KEY = 'lx_access_requests';
export const SENT_TTL_MS = 7 * 24 * 60 * 60_000;

/** By person and link, when the request was sent. */
type SentRequests = Record<string, number>;

export function markRequested(userId: string, link: string, now = Date.now(), store = localStorage): void {
  try {
    const recent = Object.entries(readSent(store)).filter(([, sentAt]) => now - sentAt < SENT_TTL_MS);
    store.setItem(SENT_KEY, JSON.stringify({ ...Object.fromEntries(recent), [keyOf(userId, link)]: now }));
  } catch {
    // They may ask again.
  }
}

export function wasRequested(userId: string, link: string, now = Date.now()): boolean {
  return now - (readSent(localStorage)[keyOf(userId, link)] ?? 0) < SENT_TTL_MS;
}

/** For signing out. */
export function forgetRequests(): void {
  localStorage.removeItem(SENT_KEY);
}

function keyOf(userId: string, link: string): string {
  return `${userId} ${link}`;
}

function readSent(store: Storage): SentRequests {
  try {
    return JSON.parse(store.getItem(SENT_KEY) ?? '{}') ?? {};
  } catch {
    return {};
  }
}
