// Whether the person may enter while the service admits people by invitation only. Decided anew whenever the person, the
// service's own setting or the sign-in check changes.
import { GATE_PASSED_KEY } from '../../accounts/gates/joining/invitation-code.ts';
import { branding, onBranding } from '../../core/account/branding.ts';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { INVITATION_CLEARED_EVENT, INVITATION_REQUIRED_EVENT } from '../../core/window-events.ts';

/** "disabled": nobody needs an invitation; "blocked": this person needs a code first. */
export type InvitationGateState = 'disabled' | 'verified' | 'blocked';

/** Undefined until it is decided. */
export const invitationGateState = createStore<InvitationGateState | undefined>(undefined);

export const ASK_AGAIN_MS = 1500;

/** Works until the function that it answers is called. */
export function installInvitationGate(): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  let asking = new AbortController();
  const decideAnew = async () => {
    if (!session.get().authChecked) return;
    asking.abort();
    asking = new AbortController();
    const mine = asking.signal;
    const state = stateByItself() ?? (await stateByService(mine));
    if (!mine.aborted) invitationGateState.set(state);
  };
  window.addEventListener(INVITATION_CLEARED_EVENT, () => void decideAnew(), { signal });
  window.addEventListener(INVITATION_REQUIRED_EVENT, () => invitationGateState.set('blocked'), { signal });
  const ends = [session.subscribe(decideAnew), onBranding(decideAnew)];
  void decideAnew();
  return () => {
    stop.abort();
    asking.abort();
    for (const end of ends) end();
  };
}

/** Null when the service must say. */
function stateByItself(): InvitationGateState | null {
  if (!branding().invitationOnlyMode) return 'disabled';
  return session.get().user || hasPassed() || isKnownHere() ? 'verified' : null;
}

async function stateByService(signal: AbortSignal): Promise<InvitationGateState> {
  const answer = (await askStatus(signal)) ?? (await later(signal).then(() => askStatus(signal)));
  if (answer && !answer.enabled) return 'disabled';
  // Somebody may have signed in on this device while the service was being asked.
  return answer?.verified || isKnownHere() ? 'verified' : 'blocked';
}

async function askStatus(signal: AbortSignal): Promise<{ enabled?: boolean; verified?: boolean } | null> {
  try {
    const response = await fetch(`${apiBase()}/invitations/status`, {
      signal,
      credentials: 'include',
      headers: credentialHeaders(),
    });
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}

function later(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ASK_AGAIN_MS);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}

/** People who sign up need a code, whoever used this device before. */
function isKnownHere(): boolean {
  return location.pathname !== '/signup' && hasPriorRealSession();
}

function hasPassed(): boolean {
  try {
    return sessionStorage.getItem(GATE_PASSED_KEY) === '1';
  } catch {
    return false;
  }
}
