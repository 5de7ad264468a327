// Every door that makes a page leads through here: guests make one, and are then asked for an account.

import { refreshAccountFirst } from '../../../core/account/account-first.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { getAuthToken } from '../../../core/session/auth-token.ts';
import { session } from '../../../core/session/session.ts';
import { detectLocale, translateStandalone } from '../../../core/words/translate.ts';
import { createGuestCreateGate, STANDARD_INPUTS } from './create-gate.ts';
import { openCode } from './guest-save.ts';
import { placeNow } from './moved-places.ts';
import { askToSignUp, type HeldAction } from './sign-up-ask.ts';

const log = createLogger('guest');

const gate = createGuestCreateGate(() => ({
  ...STANDARD_INPUTS,
  who: () => session.get().user,
  owesCode: () => session.get().user?.emailVerified === false,
  askCode: (go) => void askForCode(go),
  ask: (action, _door, goOnAt) => askToSignUp('create', { action, goOnAt }),
}));

/**
 * Runs the action at once, or when the person has done what they are asked for. `door` names where they were. `goOnAt`: see
 * `SignUpAsk`.
 */
export function guardCreate(go: HeldAction, door: string, goOnAt?: () => string): void {
  const goNow = () => go(placeNow);
  // A guest may have come back long after the service has begun to want accounts first.
  if (gate.applies()) void refreshAccountFirst().then(() => gate.guard(goNow, door, goOnAt));
  else goNow();
}

/** The first code may be long gone: a new one is sent. */
async function askForCode(go: () => void): Promise<void> {
  const email = session.get().user?.email;
  if (!email) return go();
  try {
    const { resendConfirmation } = await import('../../../accounts/confirm/confirm-requests.ts');
    const sent = await resendConfirmation(detectLocale(), getAuthToken());
    if (!sent.ok) throw new Error(sent.message ?? 'refused');
    openCode({ email, verifyToken: sent.verifyToken ?? '' }, go, { skipProfile: true });
  } catch (error) {
    log.warn('[guest-gate] no code', error);
    showToast(translateStandalone('auth.verifyResendFailed'), { kind: 'error' });
  }
}
