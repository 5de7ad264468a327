// A draft belongs to its page, not to the name: while this device heard nothing of the service, the page can have got another one,
// and another page its old one.
import { statusOf } from '../../../core/service/network-error.ts';
import { listDrafts, moveDraft, readDraft, THIS_WINDOW } from '../../../drive/files/drafts/page-draft.ts';
import { filePathOfPage } from '../../responses/source-page.ts';
import { pagesIn } from '../live-page.ts';
import { isHeldElsewhere } from './draft-holder.ts';

let bringing: Promise<void> | null = null;

/** Settles when all drafts lie where their pages are. The service is asked once; what happens from then on, it tells by itself. */
export function bringMovedDrafts(isAfterLoss = false): Promise<void> {
  if (isAfterLoss) bringing = null;
  bringing ??= bring();
  return bringing;
}

async function bring(): Promise<void> {
  for (const draft of listDrafts()) {
    const { filePath, pageId, window } = draft;
    const isOpenHere = window === THIS_WINDOW && pagesIn(filePath).length > 0;
    if (!pageId || isOpenHere || (await isHeldElsewhere(draft))) continue;
    try {
      const now = await filePathOfPage(pageId);
      const still = readDraft(draft);
      if (still && now && now !== filePath) moveDraft(still, { filePath: now, isOfGonePage: undefined });
    } catch (error) {
      const still = readDraft(draft);
      if (statusOf(error) !== 404) bringing = null;
      else if (still && !still.isOfGonePage) moveDraft(still, { isOfGonePage: true });
    }
  }
}
