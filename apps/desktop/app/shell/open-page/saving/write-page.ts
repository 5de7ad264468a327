// Writes an open page to where it is saved. One write at a time for each path, each based on the one before; a file
// that another program has changed meanwhile is never overwritten: the two texts are brought together, or the
// person's own is kept as a draft and the file is shown.
import type { NamedSave, TextChange } from '#shared/service/files.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { classifyNetworkError } from '../../../core/service/network-error.ts';
import { likelyArrived } from '../../../core/service/unheard-saves.ts';
import {
  FILE_WRITTEN_EVENT,
  PAGE_FOUND_EVENT,
  type PageFound,
  sendWindowEvent,
} from '../../../core/window-events.ts';
import { clearDraft, ownDraft, persistDraft } from '../../../drive/files/drafts/page-draft.ts';
import { isDraftBeingSettled } from '../../../drive/files/drafts/restore-draft.ts';
import { pathByNow } from '../../../drive/files/path-by-now.ts';
import { isUntouched } from '../../../editor/frame/touched-page.ts';
import { isUnsaved, type LivePage, livePage, type SavedText } from '../live-page.ts';
import { showSavedState } from '../open-file.ts';
import { givenToRoom, keptByRoom, NO_REVISION } from '../together/kept-by-room.ts';
import { holderOf } from './draft-holder.ts';
import { isAiGenPlaceholder } from './generated-content.ts';
import { keepDraft } from './keep-draft.ts';

export type WriteResult =
  /** `madeAnew`: another program had deleted the file, or moved it out of the workspace. `newPath`: it has moved it there. */
  | { kind: 'saved'; madeAnew?: boolean; newPath?: string }
  /** Worth another try a little later. */
  | { kind: 'unreachable' }
  /** The session has ended. */
  | { kind: 'signed-out' }
  | { kind: 'refused'; status?: number; message: string }
  /** The file has changed in a way that doesn't go together with the person's changes: those are a draft now. */
  | { kind: 'conflict' };

/** Each round follows a change that another program made between reading the file and writing it. */
const MOST_ROUNDS = 5;

const GONE: WriteResult = { kind: 'refused', status: 404, message: 'The page was removed' };
const READ_ONLY: WriteResult = { kind: 'refused', status: 403, message: 'The page may only be read' };

const log = createLogger('save');
const queues = new Map<string, Promise<WriteResult>>();
/**
 * The texts whose writing has no answer, or none yet, by what the file held before. It may hold one of them, or be based on it by now;
 * once it is read anew, none of them can come there any more.
 */
const unheard = new WeakMap<SavedText, readonly SentText[]>();
/** The browser lets only so much outlive a window: of a longer text, what has changed is sent. */
const MOST_OUTLIVING = 15_000;
const onTheWay = new WeakMap<LivePage, Promise<unknown>>();
/** A page that gets another path meanwhile still has one write at a time. */
const lastWrites = new WeakMap<LivePage, Promise<WriteResult>>();
/** Pages whose file is on its way elsewhere; each answers whether it still has one. */
const holds = new WeakMap<LivePage, Promise<boolean>>();

/** Writes the page as it is when its turn comes. */
export function writePage(page: LivePage): Promise<WriteResult> {
  const hold = holds.get(page);
  if (hold) return hold.then((hasFile) => (hasFile ? writePage(page) : GONE));
  const { filePath } = page;
  const before = Promise.all([queues.get(filePath), lastWrites.get(page)]);
  const writing = before.then(() => write(page)).catch(unexpected);
  queues.set(filePath, writing);
  lastWrites.set(page, writing);
  void writing.finally(() => {
    if (queues.get(filePath) === writing) queues.delete(filePath);
  });
  return writing;
}

/**
 * The window goes, and hears no answer any more: nothing is waited for, and the draft stays. Where the person comes back to the window as it was,
 * the page is still unsaved.
 */
export function writeLast(page: LivePage): void {
  if (holds.has(page) || page.effectiveRole === 'VIEWER') return;
  const text = page.text();
  if (!isAiGenPlaceholder(text) && !givenToRoom(page)) void writeFile(page, text, true);
}

/**
 * The room has put the page together with its own, which leaves nothing to save. Once all of that is stored, there is no draft of
 * it any more: it would be offered one day beside what others have made of the same words.
 */
export async function noteBroughtTogether(page: LivePage): Promise<void> {
  // The room is in the middle of it.
  await null;
  if ((await keptByRoom(page)) !== 'stored' || isUnsaved(page)) return;
  const now = livePage();
  // Opened anew meanwhile, it has a draft of its own.
  if (now === page || now?.filePath !== page.filePath) settle(page, page.edition);
}

/** Later writes of the page wait until the function that it answers is told whether the page still has a file. */
export function holdWrites(page: LivePage): (hasFile: boolean) => void {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  holds.set(page, promise);
  return (hasFile) => {
    if (holds.get(page) === promise) holds.delete(page);
    resolve(hasFile);
  };
}

/** Settles once nothing is being written to this path any more. */
export async function writesEnded(filePath: string): Promise<void> {
  while (queues.has(filePath)) await queues.get(filePath);
}

/** Settles once the page's file has been written, if that is being done at this moment without its room. */
export function fileWriteOf(page: LivePage): Promise<unknown> | null {
  return onTheWay.get(page) ?? null;
}

/** What the page's file may hold, as far as we know. */
export function textsInFile({ saved }: LivePage): string[] {
  return [saved.text, ...textsSentOn(saved)];
}

async function write(page: LivePage): Promise<WriteResult> {
  for (let round = 0; round < MOST_ROUNDS && isUnsaved(page); round++) {
    const text = page.text();
    const { edition } = page;
    if (isAiGenPlaceholder(text)) {
      log.warn('flush refused: ai placeholder', page.filePath, text.length);
      settle(page, edition);
      break;
    }
    // Should the window end right after the write, its draft must not be older than the file.
    if (ownDraft(page.filePath)) keepDraft(page);
    const kept = await keptByRoom(page);
    // They were on their way when the person lost the right to write: the service takes them from nobody now.
    if (kept !== 'stored' && page.effectiveRole === 'VIEWER') return READ_ONLY;
    if (kept === 'unreachable') return { kind: 'unreachable' };
    // One that was left while the line was cut is saved before anybody tells where it has gone.
    if (kept === 'no-room' && page !== livePage()) await followPage(page);
    const answer: Answer = kept === 'stored' ? { success: true } : await writeFile(page, text);
    if (answer.success) {
      page.keepsReplaced = undefined;
      page.saved = { text, revision: kept === 'stored' ? NO_REVISION : (answer.revision ?? null) };
      settle(page, edition);
      if (kept !== 'stored') sendWindowEvent(FILE_WRITTEN_EVENT, page.filePath);
      return { kind: 'saved', madeAnew: answer.madeAnew, newPath: answer.newPath };
    }
    if (answer.status !== 409) return failure(answer);
    if (answer.newPath) foundAt(page, answer.newPath);
    const obstacle = await takeInFile(page, answer.follows);
    if (obstacle) return obstacle;
  }
  return isUnsaved(page) ? { kind: 'unreachable' } : { kind: 'saved' };
}

async function writeFile(page: LivePage, text: string, isLast = false): Promise<Answer> {
  const { saved, filePath, keepsReplaced } = page;
  const earlier = unheard.get(saved) ?? [];
  const name = crypto.randomUUID();
  unheard.set(saved, likelyArrived([...earlier, { name, text }]));
  const save: NamedSave = {
    name,
    unheard: earlier.map((sent) => sent.name),
    ...(page === livePage() && isUntouched() && { isUntouched: true }),
  };
  const revision = saved.revision ?? undefined;
  if (isLast && revision && text.length > MOST_OUTLIVING) {
    const changes = [saved, ...earlier].map((before) => changeFrom(before.text, text));
    if (changes.some(Boolean)) save.changes = changes;
  }
  const writing = ask(() => window.veskarune.writeFile(filePath, text, revision, keepsReplaced, save));
  onTheWay.set(page, writing);
  const answer = await writing;
  if (onTheWay.get(page) === writing) onTheWay.delete(page);
  // Of a refused one, nothing is in the file.
  if (answer.status === 409)
    unheard.set(
      saved,
      unheard.get(saved)!.filter((sent) => sent.name !== name),
    );
  return answer;
}

/**
 * Reads the changed file and brings the page together with it; null when the page can be written now. `follows` names the save that others have
 * started from, where that is known.
 */
async function takeInFile(page: LivePage, follows?: string): Promise<WriteResult | null> {
  const { filePath: before, saved } = page;
  const now = await followPage(page);
  // Another page has its name by now.
  if (now && now !== before) return null;
  const file = await ask(() => window.veskarune.readFile(page.filePath));
  if (now === null && file.success) return GONE;
  if (file.status === 404) {
    // Someone deleted the file while the person wrote in it: their words are worth a file.
    page.saved = { text: page.saved.text, revision: null };
    return null;
  }
  if (!file.success || typeof file.content !== 'string') return failure(file);
  const inFile: SavedText = { text: file.content, revision: file.revision ?? null };
  const followed = unheard.get(saved)?.find(({ name }) => name === follows);
  const base = followed?.text ?? (await baseOf(saved, inFile.text));
  const mergedWith = await page.merging().catch(() => null);
  // Its room has answered meanwhile: the page holds all of the file by now, and what is new in it would seem to be deleted there.
  if (page.saved !== saved) return null;
  const mine = page.text();
  if (inFile.text === mine || inFile.text === base) {
    page.saved = inFile;
    return null;
  }
  if (!mergedWith) return { kind: 'unreachable' };
  const merged = mergedWith(base, inFile.text);
  page.saved = inFile;
  if (merged !== null) {
    log.info('[save] brought the page together with a change from elsewhere', merged.length);
    page.take(merged, 'merge');
    return null;
  }
  log.warn('[save] the file was changed elsewhere; the page is kept as a draft', mine.length);
  persistDraft(page.filePath, mine, base, { holder: holderOf(page), pageId: page.lastingId });
  page.take(inFile.text, 'conflict');
  page.savedEdition = page.edition;
  showSavedState(page);
  return { kind: 'conflict' };
}

/** Which of our texts others have started from. */
async function baseOf(saved: SavedText, inFile: string): Promise<string> {
  const sent = textsSentOn(saved);
  if (sent.length === 0) return saved.text;
  const merging = await import('../changes/merged-page.ts').catch(() => null);
  return merging?.startOfFile(saved.text, sent, inFile) ?? saved.text;
}

/** Answers where the page is by now; null when it is gone. */
async function followPage(page: LivePage): Promise<string | null> {
  const now = page.lastingId ? await pathByNow(page) : page.filePath;
  if (now && now !== page.filePath) foundAt(page, now);
  return now;
}

function foundAt(page: LivePage, newPath: string): void {
  sendWindowEvent(PAGE_FOUND_EVENT, { filePath: page.filePath, newPath } satisfies PageFound);
  page.filePath = newPath;
}

/** The file holds this edition. What was typed since keeps the page unsaved, and its draft. */
function settle(page: LivePage, edition: number): void {
  page.savedEdition = edition;
  showSavedState(page);
  if (!isUnsaved(page) && !isDraftBeingSettled(page.filePath) && !keepDraft(page)) clearDraft(page.filePath);
}

/** Null for one that is too long, too. */
function changeFrom(before: string, text: string): TextChange | null {
  const edit = computeMinimalEdit(before, text) ?? { index: 0, deleteCount: 0, insert: '' };
  return edit.insert.length > MOST_OUTLIVING ? null : { ...edit, of: before.length };
}

function textsSentOn(saved: SavedText): string[] {
  return (unheard.get(saved) ?? []).map(({ text }) => text);
}

interface SentText {
  name: string;
  text: string;
}

interface Answer {
  success: boolean;
  status?: number;
  error?: string;
  content?: string;
  revision?: string;
  madeAnew?: boolean;
  newPath?: string;
  follows?: string;
}

/** A thrown call and a refused one are alike. */
async function ask(call: () => Promise<Answer>): Promise<Answer> {
  try {
    return await call();
  } catch (error) {
    const status = (error as { status?: unknown } | null)?.status;
    const message = error instanceof Error ? error.message : String(error);
    return { success: false, error: message, ...(typeof status === 'number' ? { status } : {}) };
  }
}

/** A fault of our own must not leave the page saying that it is being saved. */
function unexpected(error: unknown): WriteResult {
  log.error('[save] failed', String(error).slice(0, 120));
  return { kind: 'refused', message: String(error) };
}

function failure(answer: Answer): WriteResult {
  if (answer.status === 401) return { kind: 'signed-out' };
  const message = answer.error ?? '';
  if (classifyNetworkError({ status: answer.status, message }).transient) return { kind: 'unreachable' };
  return { kind: 'refused', status: answer.status, message };
}
