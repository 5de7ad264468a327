// Keeps what the person has typed in the open page and the file does not hold yet.
import { noteDraftCause } from '../../../drive/files/drafts/draft-index.ts';
import { type DraftCause, persistDraft, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { isDraftBeingSettled } from '../../../drive/files/drafts/restore-draft.ts';
import { isUnsaved, type LivePage } from '../live-page.ts';
import { isAiManagedContent, isPageEditRunning } from './generated-content.ts';

/** False when there is nothing to keep, or when the device keeps no drafts. */
export function keepDraft(page: LivePage, cause?: DraftCause): boolean {
  const { filePath } = page;
  if (!isUnsaved(page) || isPageEditRunning(filePath) || isDraftBeingSettled(filePath)) return false;
  const text = page.text();
  if (isAiManagedContent(filePath, text)) return false;
  const kept = persistDraft(filePath, text, page.saved.text);
  if (kept && cause) noteDraftCause(filePath, cause);
  if (kept) drafted.add(page);
  return kept;
}

/**
 * A page that was left is a draft, and its draft is being given back or let go, here or in another window: it isn't
 * this page's any more.
 */
export function isSettledElsewhere(page: LivePage): boolean {
  return isDraftBeingSettled(page.filePath) || (drafted.has(page) && !readDraft(page.filePath));
}

const drafted = new WeakSet<LivePage>();
