// A freshly installed phone program takes the person along who is signed in in the phone's browser. Tried once, at the
// first launch.
import { createLogger } from '../log/logger.ts';
import { hasNativeCap, NativeCallError } from '../phone/bridge.ts';
import { getAuthToken, LOGOUT_MARKER, setAuthToken } from '../session/auth-token.ts';
import { openWebSession, pkcePair, readNativeCallback, type SignInAnswer } from './native-sign-in.ts';
import { sameSitePath } from './same-site-path.ts';

export type CarryOutcome = 'carried' | 'no_session' | 'cancelled' | 'failed' | 'unavailable';

/** When the carry was tried, in milliseconds since the epoch. */
export const DONE_KEY = 'lx_session_carry';

const log = createLogger('native-sign-in');

/** Never rejects. On "carried" the page is already on its way. */
export async function carryBrowserSession(): Promise<CarryOutcome> {
  if (!hasNativeCap('auth.webSession')) return 'unavailable';
  try {
    const { verifier, challenge } = await pkcePair();
    const started = await ask<{ ticket: string; returnUrl: string }>('/auth/oauth/native/ticket', {
      provider: 'carry',
      challenge,
    });
    if (!started) return 'failed';
    const { ticket, returnUrl } = started;
    const url = `${location.origin}/api/v1/auth/native/carry?ticket=${encodeURIComponent(ticket)}`;
    const { callbackUrl } = await openWebSession({ url, returnUrl });
    const reading = readNativeCallback(callbackUrl, returnUrl);
    if ('error' in reading) return reading.error === 'no_session' ? 'no_session' : 'failed';
    const answer = await ask<SignInAnswer>('/auth/oauth/native/redeem', { code: reading.code, verifier });
    if (!answer?.token) return 'failed';
    takeSession(answer.token);
    location.assign(sameSitePath(answer.next));
    return 'carried';
  } catch (error) {
    if (error instanceof NativeCallError && error.code === 'cancelled') return 'cancelled';
    log.warn('carry failed', error);
    return 'failed';
  }
}

export async function maybeCarryOnFirstLaunch(): Promise<void> {
  if (!hasNativeCap('auth.webSession') || !isFirstLaunch() || getAuthToken()) return;
  try {
    const hint = await fetch('/api/v1/auth/native/carry-hint', { credentials: 'omit' });
    if (!hint.ok || (await hint.json())?.likely !== true) return;
    const me = await fetch('/api/v1/auth/me', { credentials: 'include' });
    if (me.ok) return;
  } catch {
    return;
  }
  await carryBrowserSession();
}

/** True once for each install, whatever comes of it. */
function isFirstLaunch(): boolean {
  try {
    if (localStorage.getItem(DONE_KEY)) return false;
    localStorage.setItem(DONE_KEY, String(Date.now()));
    return true;
  } catch {
    return false;
  }
}

function takeSession(token: string): void {
  setAuthToken(token);
  try {
    sessionStorage.removeItem(LOGOUT_MARKER);
  } catch {
    // Without storage there is no such mark.
  }
  log.info('carried the browser session');
}

/** Null for a refusal, which has no words for the person here. */
async function ask<Answer>(path: string, body: unknown): Promise<Answer | null> {
  const response = await fetch(`/api/v1${path}`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  return response.ok ? response.json() : null;
}
