// What a person meets before the app: nothing, as a rule; otherwise the question for an invitation, or for who they are.
import { type ReactNode, Suspense, useState } from 'react';
import { type SessionGate, SessionGateScreen } from '../../core/boot/session-gate.tsx';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useStore } from '../../core/store.ts';
import { invitationGateState } from './invitation-gate.ts';

const InvitationGate = lazyNamed(
  () => import('../../accounts/gates/joining/invitation-gate.tsx'),
  'InvitationGate',
);
export const loadSignInPage = () => import('./sign-in-page.tsx');
const SignInPage = lazyNamed(loadSignInPage, 'SignInPage');

export function Entrance({ gate, children }: { gate: SessionGate; children: ReactNode }): ReactNode {
  const isBlocked = useStore(invitationGateState) === 'blocked';
  const [hasAccount, setHasAccount] = useState(false);
  const signIn = (
    <Suspense fallback={null}>
      <SignInPage onSignedIn={gate.ask} />
    </Suspense>
  );
  if (isBlocked && !hasAccount) {
    return (
      <Suspense fallback={null}>
        <InvitationGate onHasAccount={() => setHasAccount(true)} />
      </Suspense>
    );
  }
  return (
    <SessionGateScreen gate={gate} signIn={signIn}>
      {isBlocked ? signIn : children}
    </SessionGateScreen>
  );
}
