// The invitation gate, and behind it what the person came for. Whatever they had typed there is still there afterwards.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useStore } from '../../core/store.ts';
import { INVITATION_REQUIRED_EVENT } from '../../core/window-events.ts';
import { invitationGateState } from './invitation-gate.ts';

const InvitationGate = lazyNamed(
  () => import('../../accounts/gates/joining/invitation-gate.tsx'),
  'InvitationGate',
);

export interface BehindInvitationProps {
  /** `mustSignIn`: the person has no invitation, but says that they have an account. */
  children(mustSignIn: boolean): ReactNode;
}

export function BehindInvitation({ children }: BehindInvitationProps): ReactNode {
  const isBlocked = useStore(invitationGateState) === 'blocked';
  const [hasAccount, setHasAccount] = useState(false);
  const wasShown = useRef(false);
  const stands = isBlocked && !hasAccount;
  wasShown.current ||= !stands;
  // They have tried to sign up after all.
  useEffect(() => {
    const stand = (): void => setHasAccount(false);
    window.addEventListener(INVITATION_REQUIRED_EVENT, stand);
    return () => window.removeEventListener(INVITATION_REQUIRED_EVENT, stand);
  }, []);
  return (
    <>
      {stands && <InvitationGate onHasAccount={() => setHasAccount(true)} />}
      {wasShown.current && (
        <div style={{ display: stands ? 'none' : 'contents' }}>{children(isBlocked && hasAccount)}</div>
      )}
    </>
  );
}
