// Tells the sounds and haptics what has changed in the threads. They decide for themselves what follows.
import { useEffect } from 'react';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import { AUTO_OPEN_BYTES } from '../../model/arrived-files.ts';
import type { TeammateState } from '../../model/model-state.ts';
import type { ThreadSnapshot } from '../extensions/extension.ts';
import { teammateMoments, W3_EXTS } from '../extensions/registry.ts';

/**
 * The same fields are the dependencies of the observing effect below. If the snapshot comes to
 * read another one, it has to be added there too, or its changes go unnoticed.
 */
type SnapshotState = Pick<TeammateState, 'workspaceId' | 'loadedWorkspaceId' | 'received' | 'sent' | 'files'>;

/** A file that is larger than `autoOpenBytes` lands only when the person has saved it. */
export function threadSnapshotOf(state: SnapshotState, autoOpenBytes: number): ThreadSnapshot {
  const { workspaceId, loadedWorkspaceId, received, sent, files } = state;
  // A file in another state than 'ready' is left out until a later snapshot.
  const ready = new Set(Object.keys(files).filter((deliveryId) => files[deliveryId]!.state === 'ready'));
  // Two nulls don't count as loaded, nor does 'w' while 'v' is still the loaded one.
  return {
    workspaceId,
    loaded: workspaceId !== null && loadedWorkspaceId === workspaceId,
    received: received.map(({ scope, target }) => ({
      targetId: target.id,
      scope,
      status: target.status,
      auto: target.auto === true,
      offered: target.offers.length > 0,
    })),
    sent: sent.flatMap(({ targets }: TeammateAsk) =>
      targets.map(({ id: targetId, delivery }: TeammateTarget) => ({
        targetId,
        deliveryId: delivery?.id ?? null,
        waitsForSave: delivery !== null && delivery.sizeBytes > autoOpenBytes,
      })),
    ),
    ready,
  };
}

/**
 * Effects run in the order they are written, so on mounting `init` and `reset` come before the
 * first snapshot is observed.
 */
export function useTeammateSensory(state: SnapshotState): void {
  useEffect(() => {
    teammateMoments.init();
    teammateMoments.reset();
    return () => teammateMoments.reset();
  }, []);
  const { workspaceId, loadedWorkspaceId, received, sent, files } = state;
  useEffect(() => {
    const now = { workspaceId, loadedWorkspaceId, received, sent, files };
    // The snapshot is built only if at least one extension has moments.
    if (W3_EXTS.some(([, { moments }]) => moments))
      teammateMoments.observeThread(threadSnapshotOf(now, AUTO_OPEN_BYTES));
  }, [workspaceId, loadedWorkspaceId, received, sent, files]);
}
