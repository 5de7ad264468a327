// The lists of the drive say what is on the web: they are read again when that has changed.
import { PUBLISH_CHANGED_EVENT } from '../../core/window-events.ts';
import { refreshWorkspaceTree } from '../files/tree/folder-tree.ts';

/** Works until the function that it answers is called. */
export function followPublishing(): () => void {
  const refresh = (): void => refreshWorkspaceTree();
  window.addEventListener(PUBLISH_CHANGED_EVENT, refresh);
  return () => window.removeEventListener(PUBLISH_CHANGED_EVENT, refresh);
}
