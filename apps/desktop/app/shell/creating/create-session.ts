// The create session in progress: from the first step of a create flow until it ends (`end-create-flow.ts`).

import {
  mintCreateSessionId,
  readCreateSessionId,
  stripCreateSessionIdFromUrl,
} from '../../core/address/create-session-address.ts';
import { parseOnboarding } from '../../core/address/onboarding-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { setRunSession } from '../../create/run-log/run-session.ts';

/** Its id, also in the address as `cs`; null while nothing is being created. */
export const createSessionId = createStore<string | null>(null);

/** The onboarding flow that the window was opened for. */
export const onboarding = createStore(parseOnboarding());

const log = createLogger('create');
/** The session that the address named when the window opened. */
export const bootSessionId = readCreateSessionId();
let untakenSessionId = bootSessionId;

/** For the composer, which asks the service once what was wanted in `bootSessionId`. */
export function takeBootCreateSessionId(): string | null {
  const id = untakenSessionId;
  untakenSessionId = null;
  return id;
}

/** The current session's id. Without one, the address's session goes on or a new one begins. */
export function ensureCreateSession(about: { step?: string; seed: string }): string {
  const current = createSessionId.get();
  if (current) return current;
  const cs = readCreateSessionId() ?? mintCreateSessionId();
  setRunSession(cs);
  createSessionId.set(cs);
  log.info('create session started', { cs, ...about });
  return cs;
}

/** Forgets the session's id, also in the address. */
export function dropCreateSession(): void {
  setRunSession(null);
  createSessionId.set(null);
  stripCreateSessionIdFromUrl();
}
