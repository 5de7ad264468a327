// How a person sees the workspaces: what is closed to them, and what they may do with the rest.
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isClosedTo } from './closed-places.ts';
import { permissionsBy } from './permissions.ts';
import { isKeptFrom } from './private-folders.ts';
import type { Sight } from './seen-store.ts';
import { roleAt } from './shared-folders.ts';
import { isGivenAnswers } from './stored-shares.ts';

export function sightOf(person: string, workspaces: readonly Workspace[]): Sight {
  const byStore = new Map(workspaces.map((workspace) => [workspace.store, workspace]));
  return {
    person,
    isClosed(store, rel) {
      const workspace = byStore.get(store);
      return workspace !== undefined && isClosedTo(person, workspace, rel);
    },
    rightsAt(store, rel) {
      const workspace = byStore.get(store);
      const held = workspace?.roles[person] ?? 'VIEWER';
      if (!workspace || (held !== 'VIEWER' && !isKeptFrom(person, workspace, rel))) return null;
      const effectiveRole = roleAt(workspace, store.keyOf(rel), { id: person });
      if (!effectiveRole) return null;
      return {
        effectiveRole,
        permissions: permissionsBy(effectiveRole, isGivenAnswers(workspace, rel, person)),
      };
    },
  };
}
