// The kind of thing that the person has chosen before saying what it is about.

import { createStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { setNextFlowRunOrigin } from '../../create/run-log/run-log.ts';
import { setIntake } from './flow/intake.ts';

export interface PendingKind {
  kind: 'video';
  /** The door that it was chosen at. */
  origin: string;
  workspaceId: string | null;
}

export const pendingKind = createStore<PendingKind | null>(null);

/** The next run makes a video, whatever its request reads like. */
export function lockRunKindToVideo(origin: string, from: Parameters<typeof setNextFlowRunOrigin>[0]): void {
  pendingKind.set({ kind: 'video', origin, workspaceId: activeWorkspace.get()?.id ?? null });
  setIntake({ contentIntent: 'video' });
  setNextFlowRunOrigin({ ...from, door: 'video' });
}

export function clearPendingKind(): void {
  pendingKind.set(null);
}
