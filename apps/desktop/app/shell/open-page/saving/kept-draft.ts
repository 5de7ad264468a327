// Offers a kept draft to the person whose page opens again: give it back, or let it go.
import { isLocalContext } from '../../../core/host/host.ts';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { detectLocale, translateStandalone } from '../../../core/words/translate.ts';
import { draftMeaningfullyDiffers } from '../../../drive/files/drafts/draft-difference.ts';
import {
  clearDraft,
  type DraftEntry,
  draftBase,
  draftDisplayName,
  readDraft,
} from '../../../drive/files/drafts/page-draft.ts';
import {
  discardDraft,
  formatDraftTime,
  type RestoreDeps,
  type RestoreOutcome,
  readSavedContent,
  restoreDraft,
  settleDraftOnce,
  writeFileConfirmed,
} from '../../../drive/files/drafts/restore-draft.ts';
import { mergePages } from '../changes/merge-pages.ts';
import { type LivePage, livePage } from '../live-page.ts';

const DONE_MS = 6000;
const FAILED_MS = 12_000;

const log = createLogger('drafts');
const deps: RestoreDeps = { readDraft, clearDraft, write: writeFileConfirmed, readBack: readSavedContent };

/**
 * Asks about the draft of a page that is about to open, if there is one that the saved page doesn't hold. The answer
 * tells what the file holds now; null when there was nothing to ask.
 */
export async function settleKeptDraft(
  filePath: string,
  savedContent: string,
  thumbnailUrl?: string,
): Promise<RestoreOutcome | null> {
  const draft = readDraft(filePath);
  if (!draft) return null;
  const together = withLaterChanges(draft, savedContent);
  const content = together ?? draft.content;
  if (!draftMeaningfullyDiffers(content, savedContent)) {
    clearDraft(filePath);
    return null;
  }
  const message = together === null ? 'save.restoreDraftConflict' : messageFor(draft);
  return settleDraftOnce({ ...draft, content }, (offered) => settle(offered, message, thumbnailUrl)).outcome;
}

/**
 * The draft with what has been changed in the file since it was typed. Null when both changed the same words: then
 * only one of the two can stand.
 */
function withLaterChanges(draft: DraftEntry, savedContent: string): string | null {
  const base = draftBase(draft);
  return base === null || base === savedContent ? draft.content : mergePages(base, draft.content, savedContent);
}

/**
 * The open page shows the file as another program left it, and the person's own text is a draft: it is offered at
 * once. Given back, it is an unsaved change of the page.
 */
export async function offerConflictDraft(page: LivePage): Promise<void> {
  const draft = readDraft(page.filePath);
  if (!draft) return;
  const fileName = draftDisplayName(page.filePath);
  if (livePage() !== page) {
    showToast(text('save.keptAfterConflict', { fileName }), { kind: 'warning', durationMs: FAILED_MS });
    return;
  }
  const { outcome, joined } = settleDraftOnce(draft, async (offered) =>
    (await askAbout(offered, 'save.restoreDraftConflict'))
      ? { kind: 'restored', content: offered.content, savedAt: offered.savedAt }
      : discardDraft(deps, offered),
  );
  const settled = await outcome;
  if (!joined && settled.kind === 'restored') page.continueFrom(settled.content);
}

/** What a page goes on from when its draft could not be given back to the file; null without a draft. */
export function textToGoOnFrom(filePath: string, savedContent: string): string | null {
  const draft = readDraft(filePath);
  return draft && (withLaterChanges(draft, savedContent) ?? draft.content);
}

async function settle(draft: DraftEntry, message: string, thumbnailUrl?: string): Promise<RestoreOutcome> {
  const { filePath } = draft;
  if (!(await askAbout(draft, message, thumbnailUrl))) return discardDraft(deps, draft);
  const fileName = draftDisplayName(filePath);
  const outcome = await restoreDraft(deps, draft);
  if (outcome.kind === 'restored') {
    log.info(
      '[draft-restore] restored — written to the server before the page opens',
      filePath,
      draft.byteLength,
      outcome.content.length,
    );
    const time = formatDraftTime(outcome.savedAt, Date.now(), detectLocale());
    showToast(text('save.restoreDraftDone', { fileName, time }), { kind: 'success', durationMs: DONE_MS });
  }
  if (outcome.kind === 'failed') {
    log.warn('[draft-restore] restore write failed — draft kept on this device', filePath, outcome.status);
    showToast(text('save.restoreDraftFailed', { fileName }), {
      kind: 'error',
      code: 'save_failed',
      durationMs: FAILED_MS,
    });
  }
  return outcome;
}

async function askAbout(draft: DraftEntry, message: string, thumbnailUrl?: string): Promise<boolean> {
  const fileName = draftDisplayName(draft.filePath);
  const when = formatDraftTime(draft.savedAt, Date.now(), detectLocale());
  const restore = await showConfirmOverlay(text(message, { fileName, when }), {
    title: text('save.restoreDraftTitle'),
    confirmLabel: text('save.restoreDraftConfirm'),
    cancelLabel: text('save.restoreDraftDiscard'),
    dismissible: false,
    initialFocus: 'confirm',
    testId: 'restore-draft',
    // The question names the page; only a picture says more.
    pageIdentifier: thumbnailUrl ? { thumbnailUrl, displayName: fileName } : undefined,
  });
  if (!restore) log.info('[draft-restore] discarded on user choice', draft.filePath, draft.byteLength);
  return restore;
}

function messageFor(draft: DraftEntry): string {
  if (isLocalContext()) return 'save.restoreDraftLocal';
  if (draft.cause === 'network') return 'save.restoreDraftNetwork';
  if (draft.cause === 'signin') return 'save.restoreDraftSignin';
  return 'save.restoreDraft';
}

const text = translateStandalone;
