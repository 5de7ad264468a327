// The door to the settings of a workspace: whoever draws one asks first whether the person has it.
import { isLocalContext } from '../../core/host/host.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { session } from '../../core/session/session.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { workspaceRights } from '../rights.ts';

export interface SettingsAbout {
  workspaceId: string;
  /** Opens on this tab, as long as the person may see it. */
  tab?: string;
}

export const wsSettingsOverlay = namedOverlay<SettingsAbout>('wsSettings');

/** Guests have none, and neither has the workspace on this computer. */
export function hasWorkspaceSettings(workspace: WorkspaceSummary | null): workspace is WorkspaceSummary {
  const { user } = session.get();
  return (
    workspace !== null &&
    user !== null &&
    !user.isGuest &&
    !isLocalContext() &&
    wsSettingsOverlay.hasScreen() &&
    workspaceRights(workspace).seeSettings
  );
}

export function openWorkspaceSettings({ id }: WorkspaceSummary, tab?: string): void {
  wsSettingsOverlay.open({ workspaceId: id, tab });
}
