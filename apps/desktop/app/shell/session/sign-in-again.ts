// Whoever has been signed out by the service is asked to sign in again, once, as soon as their hands rest.
import { isLocalContext } from '../../core/host/host.ts';
import { session, signInAgain, signOutBeganAt } from '../../core/session/session.ts';
import { SESSION_EXPIRED_EVENT } from '../../core/window-events.ts';
import { whenHandsRest } from '../../editor/view/hands-rest.ts';

/** Works until the function that it answers is called. What is written meanwhile is kept as a draft. */
export function installSignInAgain(): () => void {
  let isAboutToAsk = false;
  const ask = (): void => {
    isAboutToAsk = false;
    const { user, authChecked } = session.get();
    if (user && authChecked && !signOutBeganAt.get() && !isLocalContext()) signInAgain.set(true);
  };
  /** Every request that is refused tells of it, also while the password is typed: a second question would come after it. */
  const hear = (): void => {
    if (isAboutToAsk || signInAgain.get()) return;
    isAboutToAsk = true;
    whenHandsRest(ask);
  };
  window.addEventListener(SESSION_EXPIRED_EVENT, hear);
  return () => window.removeEventListener(SESSION_EXPIRED_EVENT, hear);
}
