// Whoever may write in a page can name any file of the workspace in it. On the web with the page goes only what they could
// have taken themselves, and what its publisher has seen on the list.
import { roleAt } from '../sharing/shared-folders.ts';
import { sharesIn } from '../sharing/stored-shares.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** Whether everybody who may write in a page may read a file, too. Both are paths below the workspace. */
export function isSeenByWriters(workspace: Workspace, page: string, file: string): boolean {
  const { roles, store } = workspace;
  const people = new Set([...Object.keys(roles), ...sharesIn(workspace).people.map(({ person }) => person)]);
  return [...people].every((id) => {
    const roleIn = (rel: string) => roleAt(workspace, store.keyOf(rel), { id });
    return (roleIn(page) ?? 'VIEWER') === 'VIEWER' || roleIn(file) !== undefined;
  });
}
