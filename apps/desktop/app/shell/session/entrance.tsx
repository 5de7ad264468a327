// What a person meets before the app: nothing, as a rule; otherwise the question for an invitation, or for who they are.
import { type ReactNode, Suspense } from 'react';
import { type SessionGate, SessionGateScreen } from '../../core/boot/session-gate.tsx';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { BehindInvitation } from './behind-invitation.tsx';

export const loadSignInPage = () => import('./sign-in-page.tsx');
const SignInPage = lazyNamed(loadSignInPage, 'SignInPage');

/** Whoever signs in before the first question has its answer is still nobody in that one. */
async function enter({ ask, state }: SessionGate): Promise<void> {
  await ask();
  if (state() === 'signed-out') await ask();
}

export function Entrance({ gate, children }: { gate: SessionGate; children: ReactNode }): ReactNode {
  const signIn = (
    <Suspense fallback={null}>
      <SignInPage onSignedIn={() => enter(gate)} />
    </Suspense>
  );
  return (
    <BehindInvitation>
      {(mustSignIn) => (
        <SessionGateScreen gate={gate} signIn={signIn}>
          {mustSignIn ? signIn : children}
        </SessionGateScreen>
      )}
    </BehindInvitation>
  );
}
