// A draft belongs to its page, not to the name: while this device heard nothing of the service, the page can have got another one,
// and another page its old one.
import { classifyNetworkError, statusOf } from '../../../core/service/network-error.ts';
import { isHeldElsewhere } from '../../../drive/files/drafts/draft-hold.ts';
import {
  type DraftEntry,
  listDrafts,
  moveDraft,
  readDraft,
  THIS_WINDOW,
} from '../../../drive/files/drafts/page-draft.ts';
import { isDraftBeingSettled } from '../../../drive/files/drafts/restore-draft.ts';
import { filePathOfPage } from '../../../drive/files/path-by-now.ts';
import { openTexts } from '../../../drive/viewer/text/open-texts.ts';
import { pagesIn } from '../live-page.ts';

let bringing: Promise<void> | null = null;

/** A page that is about to open waits no longer for the drafts. What is found later is offered the next time. */
export const PATIENCE_MS = 1000;

/** Settles when all drafts lie where their pages are. The service is asked once about each; what happens from then on, it tells by itself. */
export function bringMovedDrafts(isAfterLoss = false): Promise<void> {
  if (isAfterLoss) bringing = null;
  bringing ??= bring();
  return bringing;
}

async function bring(): Promise<void> {
  await Promise.all(listDrafts().map(bringDraft));
}

async function bringDraft(draft: DraftEntry): Promise<void> {
  const { filePath, pageId, window } = draft;
  const isOpenHere = () =>
    window === THIS_WINDOW && [...pagesIn(filePath), ...openTexts].some((open) => open.filePath === filePath);
  if (!pageId || isOpenHere() || (await isHeldElsewhere(draft))) return;
  let now: string | null;
  try {
    now = (await filePathOfPage(pageId)) ?? filePath;
  } catch (error) {
    // It is asked about again when the next page opens.
    if (classifyNetworkError(error).transient) bringing = null;
    if (statusOf(error) !== 404) return;
    now = null;
  }
  const still = readDraft(draft);
  if (!still || isOpenHere() || isDraftBeingSettled(filePath)) return;
  const isOfGonePage = now === null || undefined;
  // What this window keeps of the page at the new path stays beside it.
  if (now && now !== filePath) moveDraft(still, { filePath: now, window: crypto.randomUUID(), isOfGonePage });
  else if (still.isOfGonePage !== isOfGonePage) moveDraft(still, { isOfGonePage });
}
