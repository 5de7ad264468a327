// Drops drafts that the saved files already hold. Safe to call often: it looks at most every 20 seconds.
import { isLocalContext } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { getAuthToken } from '../../../core/session/auth-token.ts';
import { draftMeaningfullyDiffers } from '../../../drive/files/drafts/draft-difference.ts';
import { clearDraft, type DraftEntry, listDrafts, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { isUnsaved, livePage } from '../live-page.ts';
import { isAiGenPlaceholder } from './generated-content.ts';

const EVERY_MS = 20_000;

const log = createLogger('drafts');
let reconciledAt = 0;

export function reconcileDrafts(): void {
  // The workspace on this computer asks for no sign-in.
  if (!getAuthToken() && !isLocalContext()) return;
  if (Date.now() - reconciledAt < EVERY_MS) return;
  const drafts = listDrafts();
  if (drafts.length === 0) return;
  reconciledAt = Date.now();
  void clearHeld(drafts);
}

async function clearHeld(drafts: DraftEntry[]): Promise<void> {
  let cleared = 0;
  for (const draft of drafts) {
    if (!draft.content || isAiGenPlaceholder(draft.content) || isBeingWritten(draft.filePath)) continue;
    const saved = await window.veskarune.readFile(draft.filePath).catch(() => null);
    if (!saved?.success || typeof saved.content !== 'string') continue;
    // The person may have gone on typing while the file was read.
    const still = readDraft(draft);
    if (still?.savedAt !== draft.savedAt || isBeingWritten(draft.filePath)) continue;
    if (draftMeaningfullyDiffers(draft.content, saved.content)) continue;
    clearDraft(draft);
    cleared++;
  }
  if (cleared > 0 && log.isEnabled('debug')) {
    log.debug('[draft-reconcile] dropped already-saved drafts', { cleared, scanned: drafts.length });
  }
}

function isBeingWritten(filePath: string): boolean {
  const page = livePage();
  return page?.filePath === filePath && isUnsaved(page);
}
