// What stands in the window while the shell finds out who the person is, and what when it can't. The app shows from the
// first moment wherever somebody may be signed in; it never waits for an answer that it can be drawn without.
import { type ReactNode, useSyncExternalStore } from 'react';
import { laterTries } from '../service/later-tries.ts';
import { mayBeSignedIn, onAuthChange } from '../session/auth-token.ts';
import { BootUnreachable } from './service-unreachable.tsx';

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

/**
 * Asks at once, and again and again while the service can't be reached. `mayEnter` says whether the app
 * is worth showing before the answer is there.
 */
export function openSessionGate(
  start: () => Promise<SessionStart>,
  mayEnter: boolean = mayBeSignedIn(),
): SessionGate {
  const hearers = new Set<() => void>();
  const { promise: entered, resolve: enter } = Promise.withResolvers<void>();
  let state: ReturnType<SessionGate['state']> = mayEnter ? 'asking' : 'signed-out';
  let asking: Promise<void> | null = null;

  const show = (next: SessionStart): void => {
    state = next;
    for (const hear of hearers) hear();
  };

  const noteTry = laterTries(() => void ask());
  const ask = (): Promise<void> => {
    asking ??= start()
      .catch((): SessionStart => 'unreachable')
      .then((answer) => {
        asking = null;
        show(answer);
        noteTry(answer === 'unreachable');
        if (answer === 'in') enter();
      });
    return asking;
  };
  onAuthChange((token) => {
    if (!token && state === 'in') show('signed-out');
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

export interface SessionGateScreenProps {
  gate: SessionGate;
  /** What stands in the window while nobody is signed in. */
  signIn: ReactNode;
  children: ReactNode;
}

export function SessionGateScreen({ gate, signIn, children }: SessionGateScreenProps): ReactNode {
  const state = useSyncExternalStore(gate.subscribe, gate.state);
  if (state === 'unreachable') return <BootUnreachable onRetry={gate.ask} />;
  return state === 'signed-out' ? signIn : children;
}
