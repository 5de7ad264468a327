// What goes on the web when an item is published: a single file of the workspace's root, or a folder as a site.
import { segmentsOf } from '#shared/files/drive-path.ts';

export type PublishTarget =
  | { kind: 'none' }
  | { kind: 'rootFile'; workspace: string; file: string }
  /** `folderSlug`: the folders below the workspace, joined by "/". */
  | { kind: 'folder'; workspace: string; folderSlug: string };

/** Without `isFile`, a last segment that ends like a file's name counts as one. */
export function publishTargetFor(path: string, isFile?: boolean): PublishTarget {
  const [workspace, ...below] = segmentsOf(path);
  const leaf = below.at(-1);
  if (!workspace || leaf === undefined) return { kind: 'none' };
  const namesFile = isFile ?? /\.[a-z\d]{1,6}$/i.test(leaf);
  if (namesFile && below.length === 1) return { kind: 'rootFile', workspace, file: leaf };
  return { kind: 'folder', workspace, folderSlug: (namesFile ? below.slice(0, -1) : below).join('/') };
}
