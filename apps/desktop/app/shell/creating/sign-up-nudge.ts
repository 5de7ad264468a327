// A guest whose page is finished is offered to keep it: after the second one, or after the first where that is tried out.
import { track } from '../../core/analytics/track.ts';
import { store, stored } from '../../core/host/device-storage.ts';
import { session } from '../../core/session/session.ts';
import { GUEST_GEN_SEEN_KEY } from '../session/guests/became-account.ts';
import { askToSignUp, signUpAsk } from '../session/guests/sign-up-ask.ts';

/** In local storage: the variant of the experiment that this device takes part in, if any. */
export const NUDGE_VARIANT_KEY = 'lx_exp_signup_nudge';

export function maybeNudgeGuestSignup({ nudgeIfUnder = false }: { nudgeIfUnder?: boolean } = {}): void {
  if (!session.get().user?.isGuest || !nudgeIfUnder || signUpAsk.get()) return;
  const count = (Number.parseInt(stored(GUEST_GEN_SEEN_KEY) ?? '', 10) || 0) + 1;
  store(GUEST_GEN_SEEN_KEY, String(count));
  const variant = stored(NUDGE_VARIANT_KEY);
  if (variant) {
    track('experiment_exposed', {
      surface: 'app',
      properties: { experiment: 'signup_nudge_first_gen', variant },
    });
  }
  if (count > 1 || variant === 'first_gen') askToSignUp('post-gen');
}
