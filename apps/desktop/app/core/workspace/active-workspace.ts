// The workspace that the person works in, and all that they belong to.
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { createStore } from '../store.ts';

export type { WorkspaceRole } from '#shared/service/workspace-admin.ts';

export interface WorkspaceSummary {
  id: string;
  slug: string;
  name: string;
  publicId: string;
  role: WorkspaceRole;
  /** PERSONAL is the person's own, made when they signed up; LOCAL is the one on this computer. */
  kind: 'PERSONAL' | 'STANDARD' | 'LOCAL';
  color: string;
  memberCount?: number;
  avatarUrl: string | null;
  publicUnpublishedAt: string | null;
  permissions?: Record<string, boolean>;
}

export const activeWorkspace = createStore<WorkspaceSummary | null>(null);
export const allWorkspaces = createStore<readonly WorkspaceSummary[]>([]);

/** The workspaces whose folders are open in the tree. */
export const expandedWorkspaceIds = createStore<ReadonlySet<string>>(new Set());

/** Counts up whenever the person's workspaces and their folders have to be read afresh. */
export const wsRefreshTrigger = createStore(0);

export function refreshWorkspaces(): void {
  wsRefreshTrigger.update((count) => count + 1);
}
