// The question who sees what is about to be built, where it gets a folder to itself at the top of a shared workspace.
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import type { AccessScope } from '../../drive/files/new-folder/scope-rows.tsx';

export interface ScopeQuestion {
  workspaceName: string;
  onConfirm(scope: AccessScope): void;
}

const SCREEN = 'scopeQuestion';

/** Undefined where there is nothing to ask; null when the person has left the question. */
export function askScope(folderPath: string): Promise<AccessScope | null | undefined> {
  const workspace = allWorkspaces.get().find(({ slug }) => slug === folderPath);
  if (workspace?.kind !== 'STANDARD') return Promise.resolve(undefined);
  return new Promise((resolve) => {
    const settle = (scope: AccessScope | null): void => {
      end();
      closeOverlay(SCREEN);
      resolve(scope);
    };
    const about: ScopeQuestion = { workspaceName: workspace.name, onConfirm: settle };
    openOverlay(SCREEN, about);
    // However it was closed.
    const end = openOverlays.subscribe(() => {
      if (!openOverlays.get().has(SCREEN)) settle(null);
    });
  });
}
