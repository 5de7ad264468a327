// The settings of a workspace, over the shell's pages, drafts and list of workspaces.
import type { ReactNode } from 'react';
import type { WorkspaceChanges } from '#shared/service/workspace-admin.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { ask } from '../../core/service/ask.ts';
import {
  activeWorkspace,
  allWorkspaces,
  refreshWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { toWorkspaceItem } from '../../core/workspace/workspace-item.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import type { SettingsAbout } from '../../workspaces/settings/open-settings.ts';
import type { SettingsHost } from '../../workspaces/settings/settings-host.ts';
import { WorkspaceSettings } from '../../workspaces/settings/workspace-settings.tsx';
import { relocating, removing } from '../files/follow-item.ts';
import { closeWorkspaceSettings } from '../place/close-settings.ts';
import { keepWorkspace } from '../session/last-session.ts';
import { onOpenWorkspace, onWorkspaceDeleted, onWorkspaceLeft } from './switch-workspace.ts';

export function WorkspaceSettingsScreen({ about }: OverlayProps<SettingsAbout>): ReactNode {
  useReturnToWriting();
  return (
    <WorkspaceSettings
      workspaceId={about.workspaceId}
      startTab={about.tab}
      host={HOST}
      onClose={closeWorkspaceSettings}
    />
  );
}

/**
 * Made once for the module, so every render hands over the same host. The component may stand
 * above it, since it reads it only when it renders.
 */
const HOST: SettingsHost = {
  change: changeWorkspace,
  // The run itself answers nothing, so true is given once it is through. When it throws, that line
  // isn't reached and the error goes on to the caller.
  async emptying({ slug }, run) {
    await removing(slug, async () => {
      await run();
      return true;
    });
  },
  workspaceUpdated: refreshWorkspaces,
  // The settings close first, and the switch goes on by itself: nobody waits for it here.
  workspaceDeleted(id) {
    closeWorkspaceSettings();
    void onWorkspaceDeleted(id);
  },
  workspaceLeft(workspace) {
    closeWorkspaceSettings();
    void onWorkspaceLeft(workspace);
  },
  openWorkspace(made) {
    closeWorkspaceSettings();
    void onOpenWorkspace(made);
  },
  workspaceAdded: refreshWorkspaces,
};

/** The open page is saved before the address changes, and goes on at the new one. */
async function changeWorkspace(workspace: WorkspaceSummary, changes: WorkspaceChanges): Promise<void> {
  // Both are from before the change. The request goes by the id, which stays the same when the
  // slug changes.
  const { id, slug } = workspace;
  const send = async (): Promise<string> => {
    const given = { body: changes, noRetry: true };
    const row = await ask('PATCH /workspaces/:workspace', { workspace: id }, given);
    const changed = toWorkspaceItem(row, workspace.color);
    // Reached only with an answer: a request that throws leaves the list and the active workspace
    // as they were.
    allWorkspaces.update((all) => all.map((one) => (one.id === id ? changed : one)));
    // The settings may be those of a workspace other than the one on screen, which then stays the
    // active one.
    if (activeWorkspace.get()?.id === id) {
      activeWorkspace.set(changed);
      keepWorkspace(changed);
    }
    // The caller has only the old slug and learns the new one from this.
    return changed.slug;
  };
  // Only a change that names a slug can move the open page. A new name alone, say, is sent
  // directly.
  if (changes.slug === undefined) await send();
  else await relocating(slug, send);
  refreshWorkspaces();
}
