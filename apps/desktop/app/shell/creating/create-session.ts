// The create session in progress: from the first step of a create flow until it ends. However it ends, everything that
// it held goes at once.

import {
  mintCreateSessionId,
  readCreateSessionId,
  stripCreateSessionIdFromUrl,
} from '../../core/address/create-session-address.ts';
import { parseOnboarding } from '../../core/address/onboarding-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import {
  endFlowRunForReason,
  noteFlowEnd,
  setFlowRunDoor,
  setFlowRunSession,
} from '../../create/run-log/run-log.ts';
import { cancelCreateSessionTrace } from '../../generation/persistence/generation-marker.ts';
import { setAttachments } from './flow/attachments.ts';
import { chatBuild } from './flow/chat-host.ts';
import { createFlow, NO_FLOW } from './flow/flow-state.ts';
import { intake, NO_INTAKE } from './flow/intake.ts';
import { clearPendingKind } from './pending-kind.ts';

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
  setFlowRunSession(cs);
  createSessionId.set(cs);
  log.info('create session started', { cs, ...about });
  return cs;
}

export function endCreateFlow({
  reason,
  cancelled = false,
}: {
  reason?: string;
  cancelled?: boolean;
} = {}): void {
  const cs = createSessionId.get();
  chatBuild.set(null);
  noteFlowEnd(reason ?? 'unlabelled', cs !== null);
  endFlowRunForReason(reason, cancelled);
  if (cs) log.info('create session ended', { cs, cancelled, reason });
  if (cs && cancelled) void cancelCreateSessionTrace(cs);
  if (createFlow.get().fromFeed && onboarding.get().mode === 'templates')
    onboarding.update((now) => ({ ...now, mode: null }));
  createFlow.set(NO_FLOW);
  setAttachments({ ids: [] });
  clearPendingKind();
  setFlowRunDoor(null);
  dropCreateSession();
}

/** The person has closed the intake. What is still held beside the composer stays there until it is sent or left out. */
export function cancelIntake(): void {
  intake.set(NO_INTAKE);
  endCreateFlow({ reason: 'cancel', cancelled: true });
}

/** Forgets the session's id, also in the address. */
export function dropCreateSession(): void {
  setFlowRunSession(null);
  createSessionId.set(null);
  stripCreateSessionIdFromUrl();
}
