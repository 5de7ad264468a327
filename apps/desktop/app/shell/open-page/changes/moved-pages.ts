// While a window hears nothing of the service, a page can get another name, and another page its old one. What was typed
// belongs to the page, not to the name.
import { followPath, followRemoval } from '../../files/follow-item.ts';
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { livePage, pagesLeft } from '../live-page.ts';
import { bringMovedDrafts } from '../saving/moved-drafts.ts';

/** The connection is back: the open page, those that were left unsaved and all drafts go where their pages are by now. */
export async function followMovedPages(): Promise<void> {
  for (const page of [livePage(), ...pagesLeft()]) {
    if (!page?.lastingId) continue;
    const { filePath, lastingId } = page;
    const now = await pathByNow(page);
    if (page.filePath !== filePath || now === filePath) continue;
    if (now) followPath(filePath, now, lastingId);
    // Where nothing has its name, the person is offered to make it anew.
    else if ((await window.veskarune.readFile(filePath).catch(() => null))?.success)
      await followRemoval(filePath);
  }
  await bringMovedDrafts(true);
}
