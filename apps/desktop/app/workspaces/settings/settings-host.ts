// What the workspace settings need of the application around them.
import type { WorkspaceChanges } from '#shared/service/workspace-admin.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import type { WorkspaceRights } from '../rights.ts';

export type MadeWorkspace = Pick<WorkspaceSummary, 'id' | 'name' | 'slug'>;

export interface SettingsHost {
  /** The open page is saved first, and follows a new address. */
  change(workspace: WorkspaceSummary, changes: WorkspaceChanges): Promise<void>;
  /**
   * Runs what takes all pages of the workspace away. Nothing is written into it meanwhile; afterwards the open page is
   * closed, and what was typed and not saved is dropped.
   */
  emptying(workspace: WorkspaceSummary, run: () => Promise<void>): Promise<void>;
  workspaceUpdated(): void;
  workspaceDeleted(id: string): void;
  /** The person doesn't belong to it any more. */
  workspaceLeft(workspace: WorkspaceSummary): void;
  openWorkspace(made: MadeWorkspace): void;
  workspaceAdded(made: MadeWorkspace): void;
}

export interface SettingsTabProps {
  workspace: WorkspaceSummary;
  rights: WorkspaceRights;
  host: SettingsHost;
  /** Whoever leaves the tab meanwhile is asked. */
  onUnsaved(isUnsaved: boolean): void;
}
