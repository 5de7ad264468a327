// Where a dragged item may land.
import { isInside, parentOf, segmentsOf } from '#shared/files/drive-path.ts';

/** "in-place": the item is the folder, or lies in it already. */
export type DropRefusal = 'other-workspace' | 'into-itself' | 'in-place';

/** The row that is being dragged; empty for a drag that began elsewhere. A drag tells what it carries only at its end. */
let __dragSourcePath = '';

export function setDragSource(path: string): void {
  __dragSourcePath = path;
}

/** Whether the drag under way may land on this row. What comes from outside the tree may land on any folder. */
export function isValidDropTarget(targetPath: string | undefined, isFolder: boolean): boolean {
  if (!targetPath || !isFolder) return false;
  return !__dragSourcePath || dropRefusal(__dragSourcePath, targetPath) === null;
}

/** Why an item does not move into a folder; null when it does. */
export function dropRefusal(path: string, folder: string): DropRefusal | null {
  const [from, to] = [segmentsOf(path)[0], segmentsOf(folder)[0]];
  if (from && to && from !== to) return 'other-workspace';
  if (path === folder || parentOf(path) === folder) return 'in-place';
  return isInside(folder, path) ? 'into-itself' : null;
}
