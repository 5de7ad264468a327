// The workspace that the person works in, and all that they belong to.
import { createStore } from '../store.ts';

export type WorkspaceRole = 'OWNER' | 'ADMIN' | 'EDITOR' | 'VIEWER';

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
