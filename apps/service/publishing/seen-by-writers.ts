// Whoever may write in a page can name any file of the workspace in it. On the web with the page goes only what they could
// have taken themselves, and what its publisher has seen on the list.
import { roleAt } from '../sharing/shared-folders.ts';
import { sharesIn } from '../sharing/stored-shares.ts';
import type { Place } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** Whether everybody who may write in a page may read a file, too. Both are paths below the workspace. */
export function isSeenByWriters(workspace: Workspace, page: string, file: string): boolean {
  return isReadByWriters({ workspace, rel: page }, { workspace, rel: file });
}

/** The same where the file may lie in another workspace. */
export function isReadByWriters(page: Place, file: Place): boolean {
  const { roles } = page.workspace;
  const shares = sharesIn(page.workspace).people;
  const people = new Set([...Object.keys(roles), ...shares.map(({ person }) => person)]);
  return [...people].every((id) => {
    const roleIn = ({ workspace, rel }: Place) => roleAt(workspace, workspace.store.keyOf(rel), { id });
    return (roleIn(page) ?? 'VIEWER') === 'VIEWER' || roleIn(file) !== undefined;
  });
}
