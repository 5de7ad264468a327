// Offers a kept draft to the person whose page opens again: give it back, or let it go.
import { loadSheetMerging, mergePages } from '#shared/page/merging/merge-pages.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { pause } from '../../../core/pause.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { draftMeaningfullyDiffers } from '../../../drive/files/drafts/draft-difference.ts';
import { isHeldElsewhere } from '../../../drive/files/drafts/draft-hold.ts';
import {
  clearDraft,
  type DraftEntry,
  draftBase,
  draftDisplayName,
  draftsOf,
  goOnFrom,
  readDraft,
  takeDraftOver,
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
import { keepTyping } from '../../../editor/view/typed-at-question.ts';
import { namedText } from '../changes/named-base.ts';
import { type LivePage, livePage } from '../live-page.ts';

const DONE_MS = 6000;
const COMES_WITHIN_MS = 2000;
const LOOKS_EVERY_MS = 150;
const FAILED_MS = 12_000;

const log = createLogger('drafts');
const deps: RestoreDeps = { readDraft, clearDraft, write: writeFileConfirmed, readBack: readSavedContent };

/** The file as it was read when the person was asked. */
export interface FileAsked {
  content: string;
  revision?: string;
  thumbnailUrl?: string;
}

/**
 * Asks about the drafts of a page that is about to open, each that the saved page doesn't hold and that no other window is
 * still writing. The answer tells what the file holds now; null when there was nothing to ask. After one that can't be
 * given back, which the page goes on from, the others wait for the next time.
 */
export async function settleKeptDraft(filePath: string, file: FileAsked): Promise<RestoreOutcome | null> {
  let outcome: RestoreOutcome | null = null;
  let now = file;
  for (const draft of draftsOf(filePath)) {
    if (outcome) {
      const saved = await window.veskarune.readFile(filePath).catch(() => null);
      if (!saved?.success || typeof saved.content !== 'string') break;
      now = { ...now, content: saved.content, revision: saved.revision };
    }
    const loading = loadSheetMerging(now.content);
    if (loading) await loading;
    if (!isBeyond(draft, now.content)) {
      clearDraft(draft);
      continue;
    }
    if (await isHeldElsewhere(draft)) continue;
    const content = await savedLate(draft);
    if (content !== null) {
      clearDraft(draft);
      outcome = { kind: 'restored', content, savedAt: draft.savedAt };
      continue;
    }
    outcome = await settleDraftOnce(draft, (offered) => settle(offered, now)).outcome;
    if (outcome.kind === 'failed') {
      takeDraftOver(draft);
      break;
    }
  }
  return outcome;
}

/** A draft of the page that holds something which this text of its file lacks. */
export async function draftBeyond(filePath: string, savedContent: string): Promise<DraftEntry | null> {
  const loading = loadSheetMerging(savedContent);
  if (loading) await loading;
  return draftsOf(filePath).find((draft) => isBeyond(draft, savedContent)) ?? null;
}

function isBeyond(draft: DraftEntry, savedContent: string): boolean {
  return draftMeaningfullyDiffers(withLaterChanges(draft, savedContent) ?? draft.content, savedContent);
}

/** The last save of a window that went a moment ago may still be on its way. Answers the file's text once it holds the draft. */
async function savedLate(draft: DraftEntry): Promise<string | null> {
  while (Math.abs(Date.now() - draft.savedAt) < COMES_WITHIN_MS) {
    await pause(LOOKS_EVERY_MS);
    const saved = await window.veskarune.readFile(draft.filePath).catch(() => null);
    if (!saved?.success || typeof saved.content !== 'string') return null;
    if (!isBeyond(draft, saved.content)) return saved.content;
  }
  return null;
}

/**
 * The draft with what has been changed in the file since it was typed. Where both changed the same words, only one of the two can stand: null,
 * unless it is known whose. The same for a draft of another page, of which nothing goes together.
 */
function withLaterChanges(draft: DraftEntry, savedContent: string): string | null;
function withLaterChanges(draft: DraftEntry, savedContent: string, whose: 'own' | 'saved'): string;
function withLaterChanges(draft: DraftEntry, savedContent: string, whose?: 'own' | 'saved'): string | null {
  const { content, isOfGonePage } = draft;
  const whole = { own: content, saved: savedContent };
  if (isOfGonePage) return whose ? whole[whose] : null;
  const base = draftBase(draft);
  if (base === null || base === savedContent) return content;
  const before = namedText(base, savedContent);
  if (!whose) return mergePages(before, content, savedContent);
  const [other, first] = whose === 'own' ? [savedContent, content] : [content, savedContent];
  return mergePages(before, other, first, 'theirs') ?? first;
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
  // Another save may have met the same conflict: what is typed belongs to the question, which comes once.
  let writeTyped = (): void => {};
  const { outcome, joined } = settleDraftOnce(draft, async (offered) => {
    const write = keepTyping();
    const { whose, draft } = await askWhoseWords(offered, () => page.text());
    writeTyped = () => write(whose === 'own');
    return draft
      ? { kind: 'restored', content: draft.content, savedAt: draft.savedAt }
      : discardDraft(deps, offered);
  });
  const settled = await outcome;
  if (!joined && settled.kind === 'restored') page.continueFrom(settled.content);
  writeTyped();
}

/**
 * Both have changed the same words: the person says whose stay. Answers the draft with these, and with all else of both; null where the page has
 * all of that.
 */
async function askWhoseWords(
  offered: DraftEntry,
  savedContent: () => string,
  thumbnailUrl?: string,
): Promise<{ whose: 'own' | 'saved'; draft: DraftEntry | null }> {
  const message = offered.isOfGonePage ? 'save.restoreDraftConflict' : 'save.restoreDraftWords';
  const isOwn = await askAbout(offered, message, { thumbnailUrl, isUnasked: true });
  const whose = isOwn ? 'own' : 'saved';
  const saved = savedContent();
  const draft = newestOf(offered);
  const content = withLaterChanges(draft, saved, whose);
  return {
    whose,
    draft: draftMeaningfullyDiffers(content, saved) ? goOnFrom(draft, content, saved) : null,
  };
}

/** Makes a page anew that is gone, with what was kept of it here. Rejects while that can't be done: then it is still kept. */
export async function makeOfKeptDraft(filePath: string): Promise<void> {
  const draft = readDraft(filePath);
  if (!draft) return;
  const settled = await settleDraftOnce(draft, (offered) => restoreDraft(deps, offered)).outcome;
  if (settled.kind === 'failed') throw Object.assign(new Error(settled.message), { status: settled.status });
}

/** What a page goes on from when its draft could not be given back to the file; null without a draft. */
export function textToGoOnFrom(filePath: string, savedContent: string): string | null {
  const draft = readDraft(filePath);
  return draft && withLaterChanges(draft, savedContent, 'own');
}

async function settle(draft: DraftEntry, file: FileAsked): Promise<RestoreOutcome> {
  const goesTogether = withLaterChanges(draft, file.content) !== null;
  if (goesTogether && !(await askAbout(draft, messageFor(draft), file))) return discardDraft(deps, draft);
  const fileName = draftDisplayName(draft.filePath);
  const outcome = await restoreOver(file, draft);
  const { filePath } = draft;
  if (outcome.kind === 'restored') {
    log.info(
      '[draft-restore] restored — written to the server before the page opens',
      filePath,
      draft.byteLength,
      outcome.content.length,
    );
    const time = (locale: string) => formatDraftTime(outcome.savedAt, Date.now(), locale);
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

/** What others have saved meanwhile is brought together with the draft. `hasAnswered`: words of theirs may go for it. */
async function restoreOver(file: FileAsked, offered: DraftEntry, hasAnswered = false): Promise<RestoreOutcome> {
  const draft = newestOf(offered);
  const together = withLaterChanges(draft, file.content);
  if (together === null) {
    const answered = await askWhoseWords(draft, () => file.content, file.thumbnailUrl);
    if (!answered.draft) return discardDraft(deps, draft);
    const outcome = await restoreOver(file, answered.draft, true);
    // The page isn't as the person had left it.
    const isOther = answered.whose === 'saved' && outcome.kind === 'restored';
    return isOther ? { kind: 'discarded', content: outcome.content } : outcome;
  }
  // What others have written, and this replaces, can still be had.
  const keepsVersion = hasAnswered || draftBase(draft) === null;
  const write: RestoreDeps['write'] = (path, content) =>
    writeFileConfirmed(path, content, file.revision, keepsVersion);
  const outcome = await restoreDraft({ ...deps, write }, { ...draft, content: together });
  if (outcome.kind !== 'failed' || outcome.status !== 409) return outcome;
  const now = await window.veskarune.readFile(draft.filePath).catch(() => null);
  if (!now?.success || typeof now.content !== 'string') return outcome;
  return restoreOver({ ...file, content: now.content, revision: now.revision }, draft, hasAnswered);
}

/** Another window may have kept a newer one while the question stood. */
function newestOf(offered: DraftEntry): DraftEntry {
  const stored = readDraft(offered);
  return stored && stored.savedAt > offered.savedAt ? stored : offered;
}

/** `isUnasked`: the person is writing, or one of two texts goes by the answer. No key may give it before they have read. */
async function askAbout(
  draft: DraftEntry,
  message: string,
  { thumbnailUrl, isUnasked }: { thumbnailUrl?: string; isUnasked?: boolean },
): Promise<boolean> {
  const fileName = draftDisplayName(draft.filePath);
  const when = (locale: string) => formatDraftTime(draft.savedAt, Date.now(), locale);
  const restore = await showConfirmOverlay(text(message, { fileName, when }), {
    title: text('save.restoreDraftTitle'),
    confirmLabel: text('save.restoreDraftConfirm'),
    cancelLabel: text('save.restoreDraftDiscard'),
    dismissible: false,
    initialFocus: 'confirm',
    isUnasked,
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
