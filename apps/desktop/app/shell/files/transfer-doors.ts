// The ways to the screen that copies or moves items to another workspace.
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

export interface TransferItem {
  path: string;
  name: string;
}

/** What the transfer overlay was opened with. */
export interface TransferRequest {
  sourcePath: string;
  name: string;
  mode: 'move' | 'copy';
  sources: readonly TransferItem[];
  destWorkspaceSlug?: string;
  destParentPath?: string;
}

export const transferOverlay = namedOverlay<TransferRequest>('transfer');

/** The person may put things there from another workspace. */
export function takesItems({ kind, role }: WorkspaceSummary): boolean {
  return kind !== 'LOCAL' && role !== 'VIEWER';
}

/** Hands picked items to the transfer overlay. */
export function onTransferMany(
  items: readonly TransferItem[],
  mode: TransferRequest['mode'],
  destWorkspaceSlug?: string,
  destParentPath?: string | null,
): void {
  const [first] = items;
  if (!first) return;
  const sources = items.map(({ path, name }) => ({ path, name }));
  const request = { sourcePath: first.path, name: first.name, mode, sources, destWorkspaceSlug };
  transferOverlay.open({ ...request, ...(destParentPath ? { destParentPath } : {}) });
}
