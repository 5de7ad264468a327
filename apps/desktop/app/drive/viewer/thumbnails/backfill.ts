// Which pages of a workspace still need a thumbnail, and whether this device should take it easy with them.
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { FolderEntry } from '../../model/folder-entry.ts';

/** In the order of the tree, the folders before the files at the top. A reader can store none. */
export function pagesToBackfill(
  folders: readonly Pick<FolderEntry, 'tree'>[],
  rootFiles: readonly TreeNode[],
  queued: Pick<ReadonlySet<string>, 'has'>,
  most: number,
): string[] {
  const found: string[] = [];
  const walk = (nodes: readonly TreeNode[]): void => {
    for (const { type, children, path, thumbnailUrl, effectiveRole } of nodes) {
      if (found.length >= most) return;
      if (type === 'folder') walk(children ?? []);
      else if (path && !thumbnailUrl && isHtmlName(path) && effectiveRole !== 'VIEWER' && !queued.has(path))
        found.push(path);
    }
  };
  for (const { tree } of folders) walk(tree);
  walk(rootFiles);
  return found;
}

interface DeviceFacts {
  hardwareConcurrency?: number;
  /** In gigabytes. */
  deviceMemory?: number;
}

/** What the device doesn't tell doesn't count. */
export function isLowEndDevice(device: DeviceFacts | undefined = globalThis.navigator): boolean {
  return [device?.hardwareConcurrency, device?.deviceMemory].some((figure = 0) => figure > 0 && figure <= 4);
}
