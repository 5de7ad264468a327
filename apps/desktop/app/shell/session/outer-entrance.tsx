// Around a screen that stands alone in the window, in place of the app. Nobody is made a guest for it.
import { type ReactNode, useEffect } from 'react';
import { resumeTextSize } from '../../core/account/text-size.ts';
import { setRegisteredTest } from '../../core/analytics/registered.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { inLocalWorkspaceView } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { getAuthToken, loggedOutInThisTab } from '../../core/session/auth-token.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { type ProbeAnswer, probeSession } from '../../core/session/session-probe.ts';
import { installSurfaceVisits } from '../place/surface-visits.ts';
import { BehindInvitation } from './behind-invitation.tsx';
import { followSafety } from './follow-safety.ts';
import { installInvitationGate } from './invitation-gate.ts';
import { finishSignOut } from './unfinished-sign-out.ts';

const CookieConsent = lazyNamed(() => import('../../marketing/consent/cookie-consent.tsx'), 'CookieConsent');

/** Before the screen shows: whoever has signed out without a connection isn't taken for signed in. */
export async function prepareOuterScreen(): Promise<void> {
  resumeTextSize();
  await finishSignOut();
  void loadAhead(async () => (await import('../counting/install-counting.ts')).installCounting());
}

export interface OuterEntranceProps {
  /** It signs people in or up. They need an invitation where the app does, and `session` says who is there. */
  isWayIn: boolean;
  /** It presents the program, and finds out by itself who the visitor is. */
  isPublic: boolean;
  children: ReactNode;
}

export function OuterEntrance({ isWayIn, isPublic, children }: OuterEntranceProps): ReactNode {
  useEffect(() => {
    if (!isWayIn) return;
    const end = installInvitationGate();
    void learnWhoItIs();
    return end;
  }, [isWayIn]);
  useEffect(() => {
    if (!isPublic) return;
    setRegisteredTest(() => session.get().user?.isGuest === false);
    const ends = [installSurfaceVisits(), followSafety()];
    return () => {
      for (const end of ends) end();
    };
  }, [isPublic]);
  return (
    <>
      {isWayIn ? <BehindInvitation>{() => children}</BehindInvitation> : children}
      {!inLocalWorkspaceView() && <CookieConsent />}
      <NoticeHost />
    </>
  );
}

/** `session` says it afterwards. */
export async function learnWhoItIs(): Promise<ProbeAnswer> {
  const isNobody = !getAuthToken() && loggedOutInThisTab();
  const answer: ProbeAnswer = isNobody
    ? { kind: 'signed-out' }
    : await probeSession({ fetchMe: askWho, delays: [500] });
  const user = answer.kind === 'account' ? (answer.account as unknown as CurrentUser) : null;
  session.set({ user, authChecked: true });
  return answer;
}

function askWho(signal: AbortSignal): Promise<Response> {
  return fetch(`${apiBase()}/auth/me`, { signal, credentials: 'include', headers: credentialHeaders() });
}
