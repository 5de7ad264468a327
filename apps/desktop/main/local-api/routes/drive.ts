// The drive's paged listings, over any workspace store.

import { isHtmlName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { PageIdRoutes } from '#shared/service/files.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { countUnshown, noneIfClosed } from '../../workspace/folder-listing.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json, type LocalApiAnswer, notFound } from '../answers.ts';
import type { RouteTable, TableFor } from '../api-call.ts';
import { localIdOf, pageFromLocalId } from '../local-id.ts';
import { type Listing, toTreeNode } from '../reading/listing.ts';

export function driveRoutes(
  workspaceId: string,
  store: LocalStore,
  listing: Listing,
): TableFor<PageIdRoutes> & RouteTable {
  // Serves both the GET and the POST listing: `query` looks a wish up by name, in the address or
  // in the body. The order of the steps counts: filter, sort, cut out the page, and only then do
  // the costly work for its rows.
  async function page(query: (name: string) => unknown): Promise<LocalApiAnswer> {
    // Without a path, the workspace's top is listed.
    const folder = store.relOf(query('path') || store.keyOf(''));
    // Both the wish and the names go through `searchedName` before they are compared, and a part
    // of a name is enough. An empty wish matches every entry.
    const wanted = searchedName(String(query('q') ?? ''));
    const type = query('type');
    const entries = (await store.list(folder)).filter(
      (node) => (!type || node.type === type) && searchedName(node.name).includes(wanted),
    );
    const sorted = inOrder(entries, String(query('sort') ?? 'name'), query('dir') === 'desc');
    // What isn't a number, or lies below zero, starts at the first entry.
    const offset = Math.max(0, Number(query('offset')) || 0);
    // A missing limit, or 0, means all. Of 120 entries, offset 100 and limit 50 give the last 20,
    // and `total` still says 120.
    const limit = Number(query('limit')) || sorted.length;
    const shown = await listing.withThumbs(sorted.slice(offset, offset + limit));
    // Each folder among the rows is listed once more for its count of children, which is why only
    // the rows of this page come here.
    const items = await Promise.all(shown.map((node) => row(store, toTreeNode(node))));
    // Counted for the folder as a whole, whatever the search, type and page of this request.
    const unshown = await countUnshown(await store.resolve(folder), store.rules);
    return json(200, { items, total: sorted.length, ...unshown });
  }

  return {
    [`GET /workspaces/${workspaceId}/folders/drive`]: (call) => page((name) => call.query.get(name)),
    async [`POST /workspaces/${workspaceId}/folders/drive`](call) {
      const wishes = call.json();
      return page((name) => wishes[name]);
    },

    async [`GET /workspaces/${workspaceId}/folders`]() {
      // Only the folders directly below the top, all in one answer, hence no cursor.
      const folders = (await store.list('')).filter((node) => node.type === 'folder');
      return json(200, {
        myDrive: folders.map((node) => folderRow(store, toTreeNode(node))),
        nextCursor: null,
      });
    },

    async 'GET /pages/resolve'(call) {
      const rel = store.relOf(call.query.get('filePath'));
      // An id is given out only for a page that exists as a file now; a folder with such a name is
      // answered 404 as well.
      if (!isHtmlName(rel) || (await store.stat(rel))?.type !== 'file') return notFound();
      return json(200, { id: localIdOf(rel), publicId: localIdOf(rel), filePath: store.keyOf(rel) });
    },

    /** The way back from an id. What lies below a page is for others to answer. */
    async 'GET /pages/*'(_, id) {
      const rel = pageFromLocalId(id);
      // Null, unlike a 404, leaves the call to other routes.
      if (rel === null || !isHtmlName(rel) || (await store.stat(rel))?.type !== 'file') return null;
      return json(200, { id, publicId: id, filePath: store.keyOf(rel) });
    },
  };
}

/** Folders first. What the wish leaves equal stays by name, as the store lists it. */
function inOrder(nodes: TreeNode[], sort: string, descending: boolean): TreeNode[] {
  // A missing date counts as the start of 1970, so such entries are the oldest.
  const time = (text: TreeNode['updatedAt']): number => new Date(text ?? 0).getTime();
  const value: Record<string, (node: TreeNode) => number> = {
    created: (node) => time(node.createdAt),
    updated: (node) => time(node.updatedAt),
    modified: (node) => time(node.updatedAt),
    size: (node) => node.size ?? 0,
  };
  // "name" has no entry here on purpose of the fallback below: it keeps the order in which the
  // store listed the entries.
  const by = value[sort];
  // A copy, as `reverse` and `sort` change an array in place.
  const sorted = by ? [...nodes].sort((a, b) => by(a) - by(b)) : [...nodes];
  if (descending) sorted.reverse();
  // Has to come last, after the reversal, or a descending order would put the folders at the end.
  // Sorting is stable, so each group keeps its order: files of 5 and 9 bytes and a folder without
  // a size, descending, give the folder, 9, 5.
  return sorted.sort((a, b) => Number(b.type === 'folder') - Number(a.type === 'folder'));
}

/** One row of a drive listing. What only the hosted service knows has its fixed value. */
async function row(store: LocalStore, node: TreeNode) {
  const rel = store.relOf(node.path);
  const isFolder = node.type === 'folder';
  // The order of the properties matters: the node's own values win over the two zeros before it,
  // while those after it replace whatever the node has under the same name.
  return {
    responseCount: 0,
    responsesThisWeek: 0,
    ...node,
    folderId: isFolder ? localIdOf(rel) : null,
    owner: null,
    isPublished: false,
    changedSinceLive: false,
    childCount: isFolder ? (await store.list(rel).catch(noneIfClosed)).length : 0,
  };
}

/** One folder at the workspace's top. */
function folderRow(
  store: LocalStore,
  { name, path, createdAt, updatedAt, permissions, effectiveRole }: TreeNode,
) {
  // The id is derived from the folder's path, not from its name alone. The fixed values describe a
  // private folder with one member, its owner.
  return {
    id: localIdOf(store.relOf(path)),
    name,
    slug: name,
    createdAt,
    updatedAt,
    permissions,
    effectiveRole,
    isOwner: true,
    viewerIsWorkspaceMember: true,
    memberCount: 1,
    accessScope: 'PRIVATE',
    visibility: 'PRIVATE',
    hasOtherMembers: false,
    isDirectShare: false,
    dirty: false,
    lastPublishedAt: null,
    github: null,
    owner: null,
  };
}
