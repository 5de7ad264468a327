// While a window hears nothing of the service, a page can get another name, and another page its old one. What was typed
// belongs to the page, not to the name.
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { type OpenText, openTexts } from '../../../drive/viewer/text/open-texts.ts';
import { followPath, followRemoval } from '../../files/follow-item.ts';
import { livePage, pagesLeft } from '../live-page.ts';
import { bringMovedDrafts } from '../saving/moved-drafts.ts';

/** The connection is back: what is open or was left unsaved, and all drafts, go where their pages and texts are by now. */
export async function followMovedPages(): Promise<void> {
  for (const page of [livePage(), ...pagesLeft(), ...openTexts]) {
    if (!page?.lastingId) continue;
    const { filePath, lastingId } = page;
    const now = await pathByNow(page);
    if (page.filePath !== filePath || now === filePath) continue;
    if (now) followPath(filePath, now, lastingId);
    // What somebody writes in a text that is gone finds a place by itself.
    else if (openTexts.has(page as OpenText)) continue;
    // Where nothing has its name, the person is offered to make it anew.
    else if ((await window.veskarune.readFile(filePath).catch(() => null))?.success)
      await followRemoval(filePath);
  }
  await bringMovedDrafts(true);
}
