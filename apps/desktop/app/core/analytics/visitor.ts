// Who visits, without saying who: a number that only this browser knows, how often it came, and when its account was
// made.
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import { forget, store, stored } from '../host/device-storage.ts';
import { ANON_ID_KEY, VISIT_COUNT_KEY, VISIT_KEYS } from './stored.ts';

const MOST_VISITS = 10_000;
const DAY_MS = 24 * 3600 * 1000;

/** Made at the first call, and the same ever after in this browser. */
export function getAnonId(): string {
  anonId = stored(ANON_ID_KEY) ?? anonId ?? crypto.randomUUID();
  store(ANON_ID_KEY, anonId);
  return anonId;
}

/** Counts one more visit of this visitor, and answers which one it is. */
export function bumpSessionOrdinal(): number {
  const id = getAnonId();
  const [owner, count] = (stored(VISIT_COUNT_KEY) ?? '').split(':');
  const before = owner === id && Number.isFinite(Number(count)) ? Math.max(0, Number(count)) : 0;
  const ordinal = Math.min(MOST_VISITS, before + 1);
  store(VISIT_COUNT_KEY, `${id}:${ordinal}`);
  return ordinal;
}

export function noteSignedUp(at: number): void {
  store(VISIT_KEYS.signedUpAt, String(at));
}

/** Null while nobody knows. */
export function daysSinceSignup(now: number): number | null {
  const at = Number(stored(VISIT_KEYS.signedUpAt) ?? Number.NaN);
  return Number.isFinite(at) ? Math.max(0, Math.floor((now - at) / DAY_MS)) : null;
}

/** Asks the service once a page when the account was made. After a sign-out, the answer is nobody's any more. */
export async function ensureSignupStamp(): Promise<void> {
  if (asked || typeof window === 'undefined' || stored(VISIT_KEYS.signedUpAt)) return;
  const token = stored(TOKEN_KEY);
  if (!token) return;
  const own = {};
  asked = own;
  try {
    const response = await fetch('/api/v1/auth/me', { headers: { Authorization: `Bearer ${token}` } });
    if (!response.ok) return;
    const answer = (await response.json()) as { createdAt?: string; user?: { createdAt?: string } } | null;
    const at = Date.parse(answer?.createdAt ?? answer?.user?.createdAt ?? '');
    if (at > 0 && asked === own) noteSignedUp(at);
  } catch {
    // The next page asks again.
  }
}

/** For a sign-out: the account is somebody's, the visitor's number is nobody's. */
export function forgetSignup(): void {
  asked = undefined;
  forget(VISIT_KEYS.signedUpAt);
}

let anonId: string | undefined;
/** The question about the account that is signed in. */
let asked: object | undefined;
