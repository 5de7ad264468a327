// Uses the invitation with which the person has come, once they are signed in, and says where it has led.
import { useEffect, useRef, useState } from 'react';
import { clearInvite, pendingInvite, readInviteCode, stashInvite } from '../../../../core/asks/invite-stash.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { invitesApi } from '../../invites/invites-api.ts';
import type { Landing } from '../../steps/invited/thread-step.tsx';
import { isAlone } from '../context-from.ts';
import type { SeamEnv } from '../seam-env.ts';
import { focusComposer } from './focus-composer.ts';
import { type LandNote, putLandNote, takeLandNote } from './land-note.ts';
import { redeemFailure, refusalCode } from './redeem-failure.ts';

const log = createLogger('tm-onboard');

export interface InviteRun {
  isRedeeming: boolean;
  /** Why they aren't in the team yet; null when there is nothing to say. */
  landing: Landing | null;
  close(): void;
}

/** `reloadInto` loads the page anew in a thread: a team that the screen doesn't know yet comes with that. */
export function useInvite(
  env: SeamEnv,
  onJoined: (into: Pick<Landing, 'name' | 'team'>) => void,
  reloadInto = reloadIntoThread,
): InviteRun {
  const [isRedeeming, setRedeeming] = useState(false);
  const [landing, setLanding] = useState<Landing | null>(null);
  const isTried = useRef(false);
  const isSignedIn = env.tm.state.me !== null && !isAlone(env.tm.state);

  useEffect(() => {
    if (!isSignedIn || isTried.current) return;
    const note = takeLandNote(true);
    const code = pendingInvite() ?? readInviteCode(location.pathname, location.hash);
    isTried.current = note !== null || code !== null;
    if (note) void landIn(note);
    else if (code) {
      setRedeeming(true);
      void redeem(code).finally(() => setRedeeming(false));
    }
  });

  /** Their thread stands in the team, which needn't be the one that is shown. */
  async function landIn(note: Omit<LandNote, 'at'>): Promise<void> {
    const { state, actions } = env.tm;
    const isKnown = state.workspaces.some(({ id }) => id === note.ws);
    if (isKnown && note.ws !== state.workspaceId) await actions.setWorkspace(note.ws);
    land(note);
  }

  function land({ key, status, name, team }: Omit<LandNote, 'at'>): void {
    log.info('[tm-onboard] landed', { status });
    if (status === 'pending') {
      setLanding({ status, name, team });
      return;
    }
    // They have come to write to somebody: nothing stands in between.
    onJoined({ name, team });
    if (!key) return;
    env.openThread(key);
    focusComposer(key);
  }

  async function redeem(code: string): Promise<void> {
    const began = performance.now();
    try {
      const { status, inviter, workspaceId, teamName } = await invitesApi().redeem(code);
      clearInvite();
      log.info('[tm-onboard] invite redeemed', { status, ms: Math.round(performance.now() - began) });
      if (status === 'self') return;
      const note: Omit<LandNote, 'at'> = {
        ws: workspaceId,
        key: inviterThread(inviter.userId),
        status: status === 'pending' ? 'pending' : 'joined',
        name: firstName(inviter.displayName),
        team: teamName,
      };
      const isKnown = env.tm.state.workspaces.some(({ id }) => id === workspaceId);
      if (note.status === 'joined' && !isKnown) {
        putLandNote(note);
        reloadInto(note.key!);
        return;
      }
      await landIn(note);
    } catch (error) {
      const refusal = refusalCode(error);
      const reason = redeemFailure(refusal);
      log.warn('[tm-onboard] invite redeem failed', { code: refusal, reason });
      if (reason === 'expired') clearInvite();
      else stashInvite(code);
      setLanding({ status: reason === 'expired' ? 'gone' : reason, name: '', team: '' });
    }
  }

  return { isRedeeming, landing, close: () => setLanding(null) };
}

export function inviterThread(userId: string): string {
  return `person:${userId}`;
}

function firstName(name: string): string {
  return name.trim().split(/\s+/)[0]!;
}

function reloadIntoThread(key: string): void {
  const { pathname } = location;
  location.replace(`${pathname}?t=${encodeURIComponent(key)}`);
}
