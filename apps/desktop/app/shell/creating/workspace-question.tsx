// Asks in which workspace something new belongs. Back closes the question, too.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { WorkspaceConfirmOverlay } from '../../workspaces/workspace-confirm-overlay.tsx';
import { takesNew } from './ask-workspace.ts';
import { cancelWorkspacePicker, workspacePicker } from './flow/flow-state.ts';

export function WorkspaceQuestion(): ReactNode {
  // All three stores are read before the early return, since hooks must run in the same order on
  // each render, whether or not something is asked.
  const asked = useStore(workspacePicker);
  const workspaces = useStore(allWorkspaces);
  const activeId = useStore(activeWorkspace, (workspace) => workspace?.id);
  if (!asked) return null;
  // The question is cleared before its answer is handed on. The other way round, a new question
  // that `onPick` asked at once would be wiped out.
  const pick = (workspace: WorkspaceSummary) => {
    workspacePicker.set(null);
    asked.onPick(workspace);
  };
  return (
    <WorkspaceConfirmOverlay
      workspaces={workspaces.filter(takesNew)}
      activeWorkspaceId={activeId}
      onConfirm={pick}
      onCancel={cancelWorkspacePicker}
    />
  );
}
