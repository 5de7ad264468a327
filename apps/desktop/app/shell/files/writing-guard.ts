// While Vyr writes a page, or the pages of a folder, these keep their places: her run, and the service's part in it, would
// bring them back under their old names.
import { isInside } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { aiRunning, aiTarget, folderEditGen } from '../ai-runs/run-status.ts';

/** True refuses to rename, move or delete the item, and the person knows why. */
export function guardWrittenItem(path: string): boolean {
  const isWritten = aiRunning.get().active && isIn(path, aiTarget.get().path, folderEditGen.get());
  if (isWritten) showToast(translateStandalone('fileOps.beingWritten'), { kind: 'info' });
  return isWritten;
}

/** Whoever draws a door to one of these asks first. */
export function useIsBeingWritten(path: string): boolean {
  const isActive = useStore(aiRunning, ({ active }) => active);
  const target = useStore(aiTarget);
  const folder = useStore(folderEditGen);
  return isActive && isIn(path, target.path, folder);
}

function isIn(path: string, page: string | null, folder: { folderPath: string } | null): boolean {
  return [page, folder?.folderPath].some((written) => written && isInside(written, path));
}
