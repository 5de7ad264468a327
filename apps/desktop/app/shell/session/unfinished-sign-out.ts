// Ends the session at the service. Its cookie is out of the page's reach: a sign-out without a connection would let the
// next window in as the same person. So it is remembered, and made up for before anybody is asked for.
import { apiBase } from '../../core/service/api-address.ts';
import { statusOf } from '../../core/service/network-error.ts';

export const SIGN_OUT_DUE_KEY = 'lx_sign_out_due';
/** Nobody waits longer than this to be signed out. */
export const LONGEST_WAIT_MS = 4000;

/** The status of an answer to somebody whose session has ended already. */
const NOBODY = 401;

/** Settles soon, also without an answer. */
export async function endServiceSession(): Promise<void> {
  note(true);
  const ended = await Promise.race([
    window.veskarune.invoke('auth:logout').then(
      (answer) => answer?.success !== false || answer.statusCode === NOBODY,
      (error) => statusOf(error) === NOBODY,
    ),
    new Promise<false>((resolve) => setTimeout(() => resolve(false), LONGEST_WAIT_MS)),
  ]);
  if (ended) note(false);
}

/** Before a start asks who is signed in. False while an earlier sign-out still can't be brought to the service. */
export async function finishSignOut(): Promise<boolean> {
  if (!isDue()) return true;
  try {
    const response = await fetch(`${apiBase()}/auth/logout`, { method: 'POST', credentials: 'include' });
    if (response.ok || response.status === NOBODY) note(false);
  } catch {
    // Asked again at the next try.
  }
  return !isDue();
}

/** Somebody has signed in: the service's cookie is theirs. */
export function forgetSignOutDue(): void {
  note(false);
}

function isDue(): boolean {
  try {
    return localStorage.getItem(SIGN_OUT_DUE_KEY) !== null;
  } catch {
    return false;
  }
}

function note(due: boolean): void {
  try {
    if (due) localStorage.setItem(SIGN_OUT_DUE_KEY, '1');
    else localStorage.removeItem(SIGN_OUT_DUE_KEY);
  } catch {
    // Without storage there is no way to remember it.
  }
}
