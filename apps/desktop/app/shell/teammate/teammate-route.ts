// The teammate's screen has an address of its own, so that Back leads out of it. It is a place like others: whatever opens
// another one closes it.
import { useEffect, useRef } from 'react';
import { onAddressChange, pushAddress, readQuery, replaceAddress } from '../../core/address/address-bar.ts';
import { pendingAddDevice } from '../../core/asks/add-device-stash.ts';
import { pendingConnectLink } from '../../core/asks/connect-link.ts';
import { pendingInvite } from '../../core/asks/invite-stash.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { TEAMMATE_OPEN_EVENT, type TeammateOpenDetail } from '../../core/window-events.ts';
import { pushedNow } from '../../teammate/settings/stack/pushed-sheets.ts';
import { isTeammateAddress, TEAMMATE_PATH } from '../place/addressed-teammate.ts';
import { leavePageFor, showAddressedPlace } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { askToSignUp } from '../session/guests/sign-up-ask.ts';
import { useTeammateFlag } from './teammate-flag.ts';
import { teammateEntry } from './thread-address.ts';

export interface TeammateRoute {
  /** This person has the teammate. */
  available: boolean;
  open: boolean;
  openScreen(): Promise<void>;
  closeScreen(): void;
}

/** To be used once in the app. */
export function useTeammateRoute(personId: string | null): TeammateRoute {
  const available = useTeammateFlag(personId);
  const open = useStore(place, ({ teammateOpen }) => teammateOpen);
  useAgentReturn(personId, available);
  useGuestsInvite();
  useEffect(() => {
    if (!available) return;
    if ((pendingConnectLink() || pendingInvite() || pendingAddDevice()) && !isTeammateAddress()) {
      log.info('[teammate-route] opening for a link from outside');
      void openScreen();
    }
    const hear = (event: Event): void => {
      const { ask } = Object((event as CustomEvent<TeammateOpenDetail>).detail);
      void openScreen(typeof ask === 'string' ? ask : undefined);
    };
    window.addEventListener(TEAMMATE_OPEN_EVENT, hear);
    return () => window.removeEventListener(TEAMMATE_OPEN_EVENT, hear);
  }, [available]);
  return { available, open, openScreen, closeScreen };
}

/** A computer's own program has sent the person here. They are led on once, also when it fails. */
function useAgentReturn(personId: string | null, isAvailable: boolean): void {
  const isSpent = useRef(false);
  const isShown = useIsShown();
  useEffect(() => {
    const { search } = location;
    if (!personId || !isAvailable || isSpent.current || readQuery(search).get('agent') !== '1') return;
    isSpent.current = true;
    void loadAhead(async () => (await import('./agent-return.ts')).followAgentReturn(search, isShown));
  }, [personId, isAvailable, isShown]);
}

/** Teams admit accounts alone. Who makes one goes on to theirs. */
function useGuestsInvite(): void {
  const isGuest = useStore(session, ({ user }) => user?.isGuest === true);
  useEffect(() => {
    if (isGuest && pendingInvite()) askToSignUp('team-invite');
  }, [isGuest]);
}

/** What was typed in the open page is saved first. */
export async function openScreen(askId?: string): Promise<void> {
  if (isTeammateAddress() || !(await leavePageFor({ teammateOpen: true }))) return;
  const query = askId ? `?ask=${encodeURIComponent(askId)}` : '';
  pushAddress(TEAMMATE_PATH + query, { lxTeammate: true });
  if (!isTeammateAddress()) log.warn('[teammate-route] pushState failed — opening in place');
}

/** Goes back to where the person came from, over all that they have opened here; who came by the address lands in their files. */
export function closeScreen(): void {
  const { lxTeammate = false, lxSteps = 0 } = teammateEntry();
  const steps = lxSteps + Number(lxTeammate) + pushedNow();
  const land = (): void => {
    replaceAddress('/app/', {});
    void showAddressedPlace();
  };
  // It was opened in place, or another place has the address by now.
  if (!isTeammateAddress()) void showAddressedPlace();
  else if (steps === 0) land();
  else {
    if (!lxTeammate) {
      const stop = onAddressChange(() => {
        stop();
        land();
      });
    }
    history.go(-steps);
  }
}

const log = createLogger('teammate');
