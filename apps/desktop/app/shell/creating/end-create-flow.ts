// The end of a create session. However it ends, everything that it held goes at once.
import { createLogger } from '../../core/log/logger.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { endFlowRunForReason, noteFlowEnd, setFlowRunDoor } from '../../create/run-log/run-log.ts';
import { cancelCreateSessionTrace } from '../../generation/persistence/generation-marker.ts';
import { createSessionId, dropCreateSession, onboarding } from './create-session.ts';
import { attachments, keepAttachments, setAttachments } from './flow/attachments.ts';
import { chatBuild } from './flow/chat-host.ts';
import { createFlow, NO_FLOW } from './flow/flow-state.ts';
import { intake, NO_INTAKE } from './flow/intake.ts';
import { clearPendingKind } from './pending-kind.ts';

const log = createLogger('create');

export function endCreateFlow({
  reason,
  cancelled = false,
}: {
  reason?: string;
  cancelled?: boolean;
} = {}): void {
  const cs = createSessionId.get();
  const isOfChat = chatBuild.get() !== null;
  chatBuild.set(null);
  noteFlowEnd(reason ?? 'unlabelled', cs !== null);
  endFlowRunForReason(reason, cancelled);
  if (cs) log.info('create session ended', { cs, cancelled, reason });
  if (cs && cancelled) void cancelCreateSessionTrace(cs);
  if (createFlow.get().fromFeed && onboarding.get().mode === 'templates')
    onboarding.update((now) => ({ ...now, mode: null }));
  createFlow.set(NO_FLOW);
  // Those of the composer have nothing to do with a conversation.
  if (!isOfChat) setAttachments({ ids: [], wsSlug: activeWorkspace.get()?.slug ?? attachments.get().wsSlug });
  clearPendingKind();
  setFlowRunDoor(null);
  dropCreateSession();
}

/** Nobody watches the run any more. It has taken what belonged to it: what is attached by now is for the next request. */
export function endLeftFlow(end: Parameters<typeof endCreateFlow>[0]): void {
  keepAttachments(() => endCreateFlow(end));
}

/** The person has closed the intake. What is attached to the composer stays there until it is sent or left out. */
export function cancelIntake(): void {
  intake.set(NO_INTAKE);
  endLeftFlow({ reason: 'cancel', cancelled: true });
}
