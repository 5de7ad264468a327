// While Vyr writes, the page keeps its place, and so does what lies with it: her run, and the service's part in it, would
// bring it back under its old name.
import { isInside } from '#shared/files/drive-path.ts';
import { genLockHeldRoot, type HeldRoot } from '#shared/page/making/generation-lock.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { aiRunning, aiTarget, fileEditGen, folderEditGen } from '../ai-runs/run-status.ts';

/** What a running generation holds around the item; null when it may be renamed, moved, filled and deleted. */
export function genLockFor(path: string): HeldRoot | null {
  return heldNow().find(({ root, subtree }) => (subtree ? isInside(path, root) : path === root)) ?? null;
}

/** True refuses to rename, move or delete the item, and the person knows why. */
export function guardWrittenItem(path: string): boolean {
  const isWritten = isHeld(path);
  if (isWritten) showToast(translateStandalone('fileOps.beingWritten'), { kind: 'info' });
  return isWritten;
}

/** Whoever draws a door to one of these asks first. */
export function useIsBeingWritten(path: string): boolean {
  useGenLocks();
  return isHeld(path);
}

/** `genLockFor` for a screen, which is drawn again when a run begins or ends. */
export function useGenLocks(): typeof genLockFor {
  useStore(aiRunning, ({ active }) => active);
  useStore(aiTarget);
  useStore(fileEditGen, (page) => page?.kind);
  useStore(folderEditGen);
  return genLockFor;
}

/** A folder can't go either when what is written lies somewhere below it. */
function isHeld(path: string): boolean {
  return genLockFor(path) !== null || heldNow().some(({ root }) => isInside(root, path));
}

function heldNow(): HeldRoot[] {
  if (!aiRunning.get().active) return [];
  const folder = folderEditGen.get();
  const { path } = aiTarget.get();
  const held = [
    folder?.status === 'generating' ? genLockHeldRoot({ path: folder.folderPath, isFolder: true }) : null,
    path ? heldWith(path) : null,
  ];
  return held.filter((root) => root !== null);
}

/** Something new brings its pictures and further pages along, into its folder. A change is of one page alone. */
function heldWith(path: string): HeldRoot | null {
  const page = fileEditGen.get();
  const isNew = page?.filePath === path && page.kind === 'folder';
  return isNew ? genLockHeldRoot({ path }) : { root: path, subtree: false };
}
