// What a page takes along onto the web where nobody has looked at a list. What somebody else has written may name any file: it takes what
// it came with, and what its person has put into it. Whoever uploads a page of their own puts its pictures beside it.
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { liesAround } from '../../desktop/main/private-share/lies-around.ts';
import { takingAlong } from '../../desktop/main/private-share/taking-along.ts';
import { mayBeOwn } from '../../desktop/main/private-share/written-by-others.ts';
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
      if (await mayTake(page, file)) return true;
      // People see a page once they have sent a form of this one.
      const folder = isHtmlName(file) ? parentRel(page) : '';
      if (folder) return isInside(file, folder);
      const isUpload = liesAround(page, file) && (await mayBeOwn(store, page));
      return isUpload && (!isHtmlName(file) || mayBeOwn(store, file));
    });
}
