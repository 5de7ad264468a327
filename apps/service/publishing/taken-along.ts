// What a page takes along onto the web where nobody has looked at a list. What somebody else has written may name any file: it takes what
// it came with, and what its person has put into it. Whoever uploads a page of their own puts its pictures beside it.
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { liesAround } from '../../desktop/main/private-share/shown-files.ts';
import { takingAlong } from '../../desktop/main/private-share/taking-along.ts';
import { isTogether, isWrittenByOthers, mayBeOwn } from '../../desktop/main/private-share/written-by-others.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isSeenByWriters } from './seen-by-writers.ts';

export type TakesAlong = (page: string, file: string) => Promise<boolean>;

/** Both are paths below the workspace. To be asked for anew each time: it remembers what it has read. */
export function takenAlong(workspace: Workspace): TakesAlong {
  const { store } = workspace;
  const mayTake = takingAlong(store);
  return (page, file) =>
    seeingAll(async () => {
      if (!isSeenByWriters(workspace, page, file)) return false;
      if (!isHtmlName(file))
        return (await mayTake(page, file)) || (liesAround(page, file) && mayBeOwn(store, page));
      // People see it once they have sent a form of this one.
      const folder = parentRel(page);
      const isNear = folder !== '' && isInside(file, folder);
      if (isNear || !(await isWrittenByOthers(store, page))) return true;
      return isTogether(await store.versions.origin(page), { store, rel: file });
    });
}
