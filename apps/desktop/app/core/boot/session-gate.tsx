// What stands in the window while the shell finds out who the person is, and what when it can't. The app shows from the
// first moment wherever somebody may be signed in; it never waits for an answer that it can be drawn without.
import { type ReactNode, useSyncExternalStore } from 'react';
import { mayBeSignedIn } from '../session/auth-token.ts';
import { BootUnreachable } from './service-unreachable.tsx';
import { SignedOut } from './signed-out.tsx';

/** What came of asking the service. */
export type SessionStart = 'in' | 'signed-out' | 'unreachable';

export interface SessionGate {
  state(): SessionStart | 'asking';
  subscribe(hear: () => void): () => void;
  /** Asks again, and settles when it is known what came of it. */
  ask(): Promise<void>;
  /** Settles when the person is in, however often it was asked. */
  entered: Promise<void>;
}

/** Asks at once. While the service can't be reached, each new connection is another try. */
export function openSessionGate(start: () => Promise<SessionStart>): SessionGate {
  const hearers = new Set<() => void>();
  const { promise: entered, resolve: enter } = Promise.withResolvers<void>();
  let state: ReturnType<SessionGate['state']> = mayBeSignedIn() ? 'asking' : 'signed-out';
  let asking: Promise<void> | null = null;

  const ask = (): Promise<void> => {
    asking ??= start()
      .catch((): SessionStart => 'unreachable')
      .then((answer) => {
        asking = null;
        state = answer;
        for (const hear of hearers) hear();
        if (answer === 'in') enter();
      });
    return asking;
  };
  window.addEventListener('online', () => {
    if (state === 'unreachable') void ask();
  });
  void ask();
  return {
    state: () => state,
    subscribe(hear) {
      hearers.add(hear);
      return () => hearers.delete(hear);
    },
    ask,
    entered,
  };
}

export function SessionGateScreen({ gate, children }: { gate: SessionGate; children: ReactNode }): ReactNode {
  const state = useSyncExternalStore(gate.subscribe, gate.state);
  if (state === 'unreachable') return <BootUnreachable onRetry={gate.ask} />;
  if (state === 'signed-out') return <SignedOut onSignedIn={gate.ask} />;
  return children;
}
