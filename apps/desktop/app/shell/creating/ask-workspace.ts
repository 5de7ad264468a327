// The question in which workspace something new belongs, for doors that lead in from outside.
import { closeOverlay, openOverlay } from '../../core/overlays/open-overlays.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { asksWorkspace } from '../../create/onboarding/asks-workspace.ts';
import { workspacePicker } from './flow/flow-state.ts';

const SCREEN = 'workspaceQuestion';

export function feedAsksWorkspace(): boolean {
  const workspaces = allWorkspaces.get().filter(takesNew).length;
  return asksWorkspace({ origin: 'feed', workspaces, isInOne: activeWorkspace.get() !== null });
}

/** Null when the person has left the question. */
export function askWorkspace(): Promise<WorkspaceSummary | null> {
  return new Promise((resolve) => {
    const settle = (workspace: WorkspaceSummary | null) => {
      closeOverlay(SCREEN);
      resolve(workspace);
    };
    workspacePicker.set({ onPick: settle, onCancel: () => settle(null) });
    openOverlay(SCREEN);
  });
}

/** Those of the service in which the person may make something. */
export function takesNew({ role, kind }: WorkspaceSummary): boolean {
  return role !== 'VIEWER' && kind !== 'LOCAL';
}
