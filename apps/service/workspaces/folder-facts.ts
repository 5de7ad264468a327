// What only a service knows of a workspace's folders, beside what the desktop's own list says: who else sees them, and
// which are published.
import type { TreeNode } from '#shared/files/tree-node.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { gitHubOf } from '../github/github-links.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { keeperOf, privateFolderAt } from '../sharing/private-folders.ts';
import { readersOf } from '../sharing/shared-folders.ts';
import { folderIdsOf } from './folder-ids.ts';
import type { Workspace } from './sample-workspaces.ts';

/**
 * Gives back the drive's routes with three of them wrapped. Each wrapper lets the drive answer
 * first and then writes more into the parsed answer, so fields that aren't named here pass through
 * as they were.
 */
export function withFolderFacts(workspace: Workspace, drive: RouteTable): RouteTable {
  const { id, kind, roles } = workspace;
  const sites = sitesOf(workspace);
  /** The answer of a route, with more of what it lists. */
  const adding = (
    route: string,
    add: (answer: { myDrive: Listed[]; items: Listed[] }) => Promise<void>,
  ): RouteTable => ({
    // The route must be in `drive` under exactly this key, and its body must be JSON.
    async [route](call, rest) {
      const answer = JSON.parse(String((await drive[route]!(call, rest))?.body));
      await add(answer);
      return json(200, answer);
    },
  });
  // Serves both the GET and the POST of the folder's list. The sites are looked up once for the
  // whole answer, and only an item that has one is asked about changes.
  const markItems = async ({ items }: { items: Listed[] }): Promise<void> => {
    const siteOf = sites.sitesNow();
    for (const item of items) {
      const rel = workspace.store.relOf(item.path);
      const site = siteOf(rel);
      const changedSinceLive = site ? await sites.hasChanged(site, rel) : false;
      Object.assign(item, { isPublished: site !== undefined, changedSinceLive });
    }
  };
  return {
    ...drive,
    ...adding(`GET /workspaces/${id}/folders`, async ({ myDrive }) => {
      // Asked for all at once, because new ids make the whole list be written: ten new folders
      // cost one write instead of ten.
      const ids = folderIdsOf(
        workspace,
        myDrive.map(({ slug }) => slug),
      );
      const siteOf = sites.sitesNow();
      for (const folder of myDrive) {
        const own = privateFolderAt(workspace, folder.slug);
        // In a private folder only its keeper counts, elsewhere every member of the workspace. The
        // set counts a reader who is also a member once: three members and two readers, one of
        // them a member, make four.
        const all = own ? [keeperOf(workspace, own)] : Object.keys(roles);
        const memberCount = new Set([...all, ...readersOf(workspace, folder.slug)]).size;
        const site = siteOf(folder.slug);
        Object.assign(folder, {
          id: ids.get(folder.slug),
          memberCount,
          hasOtherMembers: memberCount > 1,
          github: gitHubOf(workspace, folder.slug),
          accessScope: kind === 'PERSONAL' || own ? 'PRIVATE' : 'OPEN',
          lastPublishedAt: site?.publishedAt ?? null,
          dirty: site ? await sites.hasChanged(site, folder.slug) : false,
        });
      }
    }),
    ...adding(`GET /workspaces/${id}/folders/drive`, markItems),
    ...adding(`POST /workspaces/${id}/folders/drive`, markItems),
  };
}

/**
 * Only the fields that are read here: `slug` of folders, `path` of items.
 */
interface Listed {
  slug: string;
  path: string;
}

/** Says of each page among these items, and below them, whether it is on the web, and whether it was changed since. */
export async function markPublished(workspace: Workspace, nodes: readonly TreeNode[]): Promise<void> {
  const sites = sitesOf(workspace);
  const live = sites.visiblePages();
  // With nothing on the web, the tree needn't be walked at all.
  if (live.size === 0) return;
  const siteOf = sites.sitesNow();
  const mark = async (list: readonly TreeNode[]): Promise<void> => {
    for (const node of list) {
      // Comes before the `continue` below, so that published pages are found in folders that
      // aren't published themselves.
      if (node.children) await mark(node.children);
      const rel = workspace.store.relOf(node.path);
      const [visibility, site] = [live.get(rel), siteOf(rel)];
      if (!visibility || !site) continue;
      // A visibility of "public" would become `PUBLISHED_PUBLIC`. The nodes themselves are
      // changed, and those that aren't live keep what they had.
      node.publishStatus = `PUBLISHED_${visibility.toUpperCase()}`;
      node.changedSinceLive = await sites.hasChanged(site, rel);
    }
  };
  await mark(nodes);
}
