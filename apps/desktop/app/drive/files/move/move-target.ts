// What a move or a rename of a path really acts on. To people a folder's main page is the folder.
import { isFolderHome, isWorkspaceHome, segmentsOf } from '#shared/files/drive-path.ts';

export interface MoveTarget {
  path: string;
  /** A folder moves, because its main page was given. */
  isFolder: boolean;
}

export interface RenameTarget {
  path: string;
  /** The new name, from the one that the person typed. */
  nameFor(typed: string): string;
}

/** Null for a workspace and for its main page: they stay where they are. */
export function moveTargetFor(filePath: string): MoveTarget | null {
  const segments = segmentsOf(filePath);
  const home = homeKindOf(filePath);
  if (segments.length < 2 || home === 'workspace') return null;
  const isFolder = home === 'folder';
  return { path: (isFolder ? segments.slice(0, -1) : segments).join('/'), isFolder };
}

export function renameTargetFor(path: string): RenameTarget | null {
  const target = moveTargetFor(path);
  if (!target) return null;
  const ending = target.isFolder ? '' : endingOf(target.path);
  const hasIt = (typed: string): boolean => typed.toLowerCase().endsWith(ending.toLowerCase());
  return { path: target.path, nameFor: (typed) => (hasIt(typed) ? typed : typed + ending) };
}

function homeKindOf(path: string): 'workspace' | 'folder' | null {
  if (isWorkspaceHome(path)) return 'workspace';
  return isFolderHome(path) ? 'folder' : null;
}

/** From the last dot on; a name that begins with its only dot has none. */
function endingOf(path: string): string {
  const name = segmentsOf(path).at(-1)!;
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot) : '';
}
