// The question who sees what is about to be built, where it gets a folder to itself at the top of a shared workspace.
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import type { AccessScope } from '../../drive/files/new-folder/scope-rows.tsx';
import { askOnScreen } from './ask-on-screen.ts';

export interface ScopeQuestion {
  workspaceName: string;
  onConfirm(scope: AccessScope): void;
}

/** Undefined where there is nothing to ask; null when the person has left the question. */
export async function askScope(folderPath: string): Promise<AccessScope | null | undefined> {
  const workspace = allWorkspaces.get().find(({ slug }) => slug === folderPath);
  if (workspace?.kind !== 'STANDARD') return undefined;
  return askOnScreen<AccessScope, Omit<ScopeQuestion, 'onConfirm'>>('scopeQuestion', {
    workspaceName: workspace.name,
  });
}
