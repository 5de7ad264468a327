// While something is being generated, its folder is held, so that nothing moves under the writer's feet.
import { segmentsOf } from '../../files/drive-path.ts';

export interface HeldRoot {
  root: string;
  /** Everything below the root is held as well. */
  subtree: boolean;
}

/** The folder that a lock holds; null when it would hold a whole workspace. */
export function genLockHeldRoot(lock: { path?: string | null; isFolder?: boolean }): HeldRoot | null {
  const path = segmentsOf((lock.path ?? '').trim().replaceAll('\\', '/')).join('/');
  if (isTooBroad(path)) return null;
  if (lock.isFolder) return { root: path, subtree: true };
  const parent = path.slice(0, Math.max(0, path.lastIndexOf('/')));
  return isTooBroad(parent) ? { root: path, subtree: false } : { root: parent, subtree: true };
}

/** A workspace has no dot in its name; a file at the top has. */
function isTooBroad(path: string): boolean {
  return !path || (!path.includes('/') && !path.includes('.'));
}
