// Keeps what the person has typed in the open page and the file does not hold yet.
import { noteDraftCause } from '../../../drive/files/drafts/draft-index.ts';
import { clearDraft, type DraftCause, ownDraft, persistDraft } from '../../../drive/files/drafts/page-draft.ts';
import { isDraftBeingSettled } from '../../../drive/files/drafts/restore-draft.ts';
import { isUnsaved, type LivePage } from '../live-page.ts';
import { textInRoom } from '../together/kept-by-room.ts';
import { holderOf } from './draft-holder.ts';
import { isAiManagedContent, isPageEditRunning } from './generated-content.ts';

/**
 * What isn't done with yet, in a cell or in notes, is kept, too, also where the file holds all else. False when there is nothing to keep, or when the
 * device keeps no drafts.
 */
export function keepDraft(page: LivePage, cause?: DraftCause): boolean {
  const { filePath } = page;
  if (isPageEditRunning(filePath) || isDraftBeingSettled(filePath)) return false;
  const typed = page.textWithTyped();
  if (!isUnsaved(page) && (typed === null || typed === page.saved.text)) {
    // It has been given up.
    if (ofTyping.delete(page)) clearDraft(filePath);
    return false;
  }
  const text = typed ?? page.text();
  if (isAiManagedContent(filePath, text)) return false;
  // What a room has taken in counts as saved before it is stored: a draft of that stays until then.
  if (typed !== null && !isUnsaved(page)) ofTyping.add(page);
  else ofTyping.delete(page);
  const kept = persistDraft(filePath, text, textInRoom(page) ?? page.saved.text, {
    holder: holderOf(page),
    pageId: page.lastingId,
  });
  if (kept && cause) noteDraftCause(filePath, cause);
  if (kept) drafted.add(page);
  return kept;
}

/**
 * A page that was left is a draft, and its draft is being given back or let go, here or in another window: it isn't
 * this page's any more.
 */
export function isSettledElsewhere(page: LivePage): boolean {
  return isDraftBeingSettled(page.filePath) || (drafted.has(page) && !ownDraft(page.filePath));
}

const drafted = new WeakSet<LivePage>();
/** Those whose draft is there only for what isn't done with. */
const ofTyping = new WeakSet<LivePage>();
