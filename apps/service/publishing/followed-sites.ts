// What is on the web of an item moves along with it, and goes off the web when the item is deleted, given away, or moved out of
// the folder with which it was published.
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sitesOf } from './published-sites.ts';

export function followedSites(workspace: Workspace): WorkspaceBelonging {
  const sites = sitesOf(workspace);
  const off = async (rel: string, mayReturn = false): Promise<void> => {
    if (sites.knows(rel)) await sites.unpublish(rel, { isDeleted: true, mayReturn });
  };
  return {
    name: 'sites',
    async moved(from, to) {
      if (isInTrash(to)) await off(from, true);
      await sites.moved(from, to);
    },
    replaced: (rel) => off(rel),
    dropped: (rel) => off(rel),
  };
}
