// The pages of a workspace as its hub knows them: collected from the folder tree, named for people, the latest first.
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { userHandle } from '../../core/account/handle.ts';
import type { Translate } from '../../core/words/translate.ts';
import { type FolderEntry, type Person, toEpochMs } from '../../drive/model/folder-entry.ts';
import { pageNameForPath } from '../../drive/model/page-names.ts';

export interface HubFile {
  node: TreeNode & { path: string };
  /** The folder that holds it; none at the workspace's top. */
  folderName?: string;
}

/** How many recent pages the hub shows. */
export const RECENT_COUNT = 9;

/** Names that begin so are the system's own. */
export const HUB_HIDDEN_PREFIXES = [
  ...['.data', '.thumbnails', '.snapshots', '.uploads', '.materials', '.posts'],
  '__',
];

type HubFolder = Pick<FolderEntry, 'name' | 'tree'>;

export function isHiddenHubName(name: string | null | undefined): boolean {
  const lower = (name ?? '').toLowerCase();
  return lower.startsWith('.') || HUB_HIDDEN_PREFIXES.some((prefix) => lower.startsWith(prefix));
}

/** Those in folders first, each folder's own and then the deeper ones in their order; the ones at the top last. */
export function collectHubFiles(folders: readonly HubFolder[], rootFiles: readonly TreeNode[]): HubFile[] {
  const files: HubFile[] = [];
  const walk = (nodes: readonly TreeNode[], folderName?: string): void => {
    for (const node of nodes) {
      if (isHiddenHubName(node.name)) continue;
      if (node.type === 'folder') walk(node.children ?? [], node.name);
      else if (hasPath(node)) files.push({ node, folderName });
    }
  };
  for (const { name, tree } of folders) if (!isHiddenHubName(name)) walk(tree, name);
  walk(rootFiles);
  return files;
}

export function countPagesDeep(nodes: readonly TreeNode[]): number {
  return collectHubFiles([], nodes).length;
}

/** The pages that have changed last. */
export function recentPages(files: readonly HubFile[], most = RECENT_COUNT): HubFile[] {
  const timed = files.flatMap((file) =>
    isHtmlName(file.node.path) ? [{ file, time: toEpochMs(file.node.updatedAt) ?? 0 }] : [],
  );
  return timed
    .sort((a, b) => b.time - a.time)
    .slice(0, most)
    .map(({ file }) => file);
}

export function friendlyPageName(
  { path, name }: Pick<TreeNode, 'path' | 'name'>,
  t: Translate,
  folderName?: string,
): string {
  if (path) return pageNameForPath(path, t);
  const bare = name.replace(/\.html?$/i, '');
  return /^index$/i.test(bare) ? folderName || t('tree.publicMainPage') : bare;
}

/** Empty for a page whose maker nobody knows. */
export function creatorHandle({ owner }: Pick<TreeNode, 'owner'>): string {
  const { name, email } = (owner ?? {}) as Person;
  return userHandle({ displayName: name, email });
}

function hasPath(node: TreeNode): node is HubFile['node'] {
  return node.type === 'file' && Boolean(node.path);
}
