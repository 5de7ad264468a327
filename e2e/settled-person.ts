// Who opens a window in a scenario knows the program already, and has answered what it asks everybody once: nothing comes up
// over what they do. For `addInitScript`, which runs in each page before its own code.
import { CONSENT_KEY, CONSENT_VERSION } from '../apps/desktop/app/core/consent/cookies.ts';
import { QUIET_KEY } from '../apps/desktop/app/onboarding/session-marks.ts';

export const SETTLED = {
  quiet: QUIET_KEY,
  consent: CONSENT_KEY,
  answer: JSON.stringify({ v: CONSENT_VERSION, choice: 'necessary', ts: 1 }),
};

/** Pages of documents may have no storage. */
export function settle({ quiet, consent, answer }: typeof SETTLED): void {
  try {
    sessionStorage.setItem(quiet, '1');
    if (localStorage.getItem(consent) === null) localStorage.setItem(consent, answer);
  } catch {}
}
