// Makes a guest of a newcomer who arrives by a link that creates something, so that they can begin at once: the service
// gives them an account of its own making, and all that they make is stored under it.
import { accountFirst, guestMintAllowed, refreshAccountFirst } from '../../../core/account/account-first.ts';
import { hasPriorRealSession } from '../../../core/account/prior-session.ts';
import { addressQuery } from '../../../core/address/address-bar.ts';
import { parseOnboarding } from '../../../core/address/onboarding-address.ts';
import { currentCampaign } from '../../../core/ads/campaign.ts';
import { isBrowser } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { setAuthToken } from '../../../core/session/auth-token.ts';
import { session } from '../../../core/session/session.ts';
import { createStore } from '../../../core/store.ts';
import { askAboutMe, noteSignedIn } from '../sign-in.ts';

/** A guest is being made: nobody should be asked to sign in meanwhile. */
export const guestMintInFlight = createStore(false);

const log = createLogger('guest');
let wasTried = false;

/** Does the address ask for a guest, and is this device new to the service? */
export function mayBecomeGuest(): boolean {
  return !wasTried && arrivedBy() !== null && !hasPriorRealSession() && isBrowser();
}

/** For when nobody is signed in; at most once in a page load. True when there is a guest now. */
export async function mintNewcomersGuest(): Promise<boolean> {
  if (!mayBecomeGuest()) return false;
  wasTried = true;
  guestMintInFlight.set(true);
  try {
    await refreshAccountFirst();
    if (!guestMintAllowed({ hadAccount: false, accountFirst: accountFirst() })) {
      log.info('[account-first] no guest — the sign-up page asks first', arrivedBy());
      return false;
    }
    const { token } = await requestGuest();
    if (!token) return false;
    const user = await askAboutMe(token);
    if (user) session.set({ user, authChecked: true });
    return user !== null;
  } catch {
    return false;
  } finally {
    guestMintInFlight.set(false);
  }
}

/** Asks the service for a guest and holds its token; the status says why there is none. */
export async function requestGuest(): Promise<{ token: string | null; status: number }> {
  const response = await fetch(`${apiBase()}/auth/guest`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ campaign: currentCampaign() }),
  });
  const answer = response.ok ? ((await response.json()) as { token?: unknown } | null) : null;
  if (typeof answer?.token !== 'string' || !answer.token) return { token: null, status: response.status };
  setAuthToken(answer.token);
  noteSignedIn();
  return { token: answer.token, status: response.status };
}

/** The flow that the address begins, for which nobody has to sign up first. */
function arrivedBy(): string | null {
  return parseOnboarding().mode ?? (addressQuery().get('remix') ? 'remix' : null);
}
