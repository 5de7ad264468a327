// Tells the run log what somebody has begun to make. An attempt begins with its first question, or with the run itself where nothing
// is asked.
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { doorKindOf, type RunShape, resolveStreamProfile } from '../../create/doors/flow-ids.ts';
import { continueFlowRun, setFlowRunDoor } from '../../create/run-log/run-log.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { isPicture } from './create-panel.ts';
import { intake } from './flow/intake.ts';
import { pendingKind } from './pending-kind.ts';

/** The questions about it are there from now on. */
export function beginAskedRun(): void {
  // What is still being made goes on, and so does its own attempt.
  if (aiRunning.get().active) return;
  const { contentIntent, imageSubtype, visualFormat, agentContext } = intake.get();
  const made = pendingKind.get()?.kind ?? contentIntent ?? visualFormat;
  beginRun({
    ...shapeFor(made),
    ...(imageSubtype && { imageSubtype }),
    fileEdit: agentContext?.kind === 'file-agent',
    folderEdit: agentContext?.kind === 'folder-edit',
  });
}

/** It goes on with the attempt that has just asked its questions. */
export function beginRun(shape: RunShape): void {
  setFlowRunDoor(doorKindOf(shape));
  continueFlowRun(resolveStreamProfile(shape), activeWorkspace.get()?.id);
}

/** For what is to be made, in the one word of the door: "video", "infographic", "presentation". */
export function shapeFor(made: string | null | undefined): RunShape {
  if (made === 'video') return { video: true, contentIntent: made };
  if (made === 'images' || isPicture(made ?? undefined))
    return { images: true, contentIntent: 'images', imageSubtype: made };
  return made === 'form' ? { contentIntent: made } : { visualFormat: made };
}
