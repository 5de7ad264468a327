// Gives a draft back to its page: it is written to the saved page with a write that is known to have arrived, and
// only then cleared. Of one draft, one restore runs at a time; whoever asks meanwhile gets its outcome.
import { isElectron } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';
import type { DraftEntry, DraftKey } from './page-draft.ts';

export type RestoreOutcome =
  /** Another window had settled the draft already; `content` is the saved page. */
  | { kind: 'settled-elsewhere'; content: string | null }
  | { kind: 'discarded'; content: string | null }
  | { kind: 'failed'; status?: number; message: string }
  | { kind: 'restored'; content: string; savedAt: number };

/** How a restore reaches the draft and the saved page. */
export interface RestoreDeps {
  readDraft(draft: DraftKey): DraftEntry | null;
  clearDraft(draft: DraftKey): void;
  write(filePath: string, content: string): Promise<void>;
  readBack(filePath: string): Promise<string | null>;
}

const RESTORE_WRITE_TIMEOUT_MS = 20_000;
const RESTORE_READ_TIMEOUT_MS = 10_000;

const log = createLogger('drafts');
/** Running settlings by the key of their draft. */
const settling = new Map<string, Promise<RestoreOutcome>>();

/** Runs `settle` once per draft. `joined` says that it was running already. */
export function settleDraftOnce(
  draft: DraftEntry,
  settle: (draft: DraftEntry) => Promise<RestoreOutcome>,
): { outcome: Promise<RestoreOutcome>; joined: boolean } {
  const key = draftKey(draft);
  const running = settling.get(key);
  if (running) return { outcome: running, joined: true };
  const outcome = Promise.resolve()
    .then(() => settle(draft))
    .catch((error): RestoreOutcome => ({ kind: 'failed', message: messageOf(error) }))
    .finally(() => settling.delete(key));
  settling.set(key, outcome);
  return { outcome, joined: false };
}

/** Is the person being asked about a draft of this page? Then it must stay as it is. */
export function isDraftBeingSettled(filePath: string): boolean {
  return [...settling.keys()].some((key) => key.endsWith(` ${filePath}`));
}

/** Writes the newer of the stored draft and the offered one. */
export async function restoreDraft(deps: RestoreDeps, offered: DraftEntry): Promise<RestoreOutcome> {
  const { filePath } = offered;
  const stored = deps.readDraft(offered);
  if (!stored) return { kind: 'settled-elsewhere', content: await deps.readBack(filePath) };
  const chosen = stored.savedAt > offered.savedAt ? stored : offered;
  try {
    await deps.write(filePath, chosen.content);
  } catch (error) {
    const status = (error as { status?: unknown } | null)?.status;
    return {
      kind: 'failed',
      message: messageOf(error),
      ...(typeof status === 'number' ? { status } : {}),
    };
  }
  clearIfStill(deps, chosen);
  const content = (await deps.readBack(filePath)) ?? chosen.content;
  return { kind: 'restored', content, savedAt: chosen.savedAt };
}

/** For a draft that the person does not want back. One that was kept while they were asked stays. */
export async function discardDraft(deps: RestoreDeps, draft: DraftEntry): Promise<RestoreOutcome> {
  clearIfStill(deps, draft);
  return { kind: 'discarded', content: await deps.readBack(draft.filePath) };
}

/** The time of a draft: hour and minute for one of today, else with its day. */
export function formatDraftTime(savedAt: number, now: number, locale?: string): string {
  const then = new Date(savedAt);
  try {
    const time = { hour: 'numeric', minute: '2-digit' } as const;
    const today = then.toDateString() === new Date(now).toDateString();
    const parts = today ? time : ({ month: 'short', day: 'numeric', ...time } as const);
    return new Intl.DateTimeFormat(locale, parts).format(then);
  } catch {
    return then.toLocaleString();
  }
}

/** Settles as `promise` does, or fails once `ms` have passed. */
export function withTimeout<T>(promise: Promise<T>, ms: number, what: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      const error = new Error(`${what} timed out`);
      error.name = 'TimeoutError';
      reject(error);
    }, ms);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/**
 * Ends when the page is known to be stored, and fails otherwise: with the status 409 when the file isn't at this revision
 * any more. With `keepsVersion`, what it replaces stays among the page's versions.
 */
export async function writeFileConfirmed(
  filePath: string,
  content: string,
  revision?: string,
  keepsVersion?: boolean,
): Promise<void> {
  if (isElectron()) {
    const answer = await fetch(serviceAddressOf(filePath), {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ content, revision, keepVersion: keepsVersion }),
      signal: AbortSignal.timeout(RESTORE_WRITE_TIMEOUT_MS),
    });
    if (!answer.ok) throw failure(`save failed: ${answer.status}`, answer.status);
    return;
  }
  const writing = window.veskarune.writeFile(filePath, content, revision, keepsVersion);
  const answer = await withTimeout(writing, RESTORE_WRITE_TIMEOUT_MS, 'restore write');
  if (!answer.success) throw failure(answer.error ?? 'save failed', answer.status);
}

/** The saved page, or null when it is empty or cannot be read. */
export async function readSavedContent(filePath: string): Promise<string | null> {
  try {
    const answer = isElectron()
      ? await readFromService(filePath)
      : await withTimeout(window.veskarune.readFile(filePath), RESTORE_READ_TIMEOUT_MS, 'restore read');
    return answer?.content || null;
  } catch (error) {
    log.warn('[draft-restore] read-back after restore failed', filePath, messageOf(error));
    return null;
  }
}

async function readFromService(filePath: string): Promise<{ content?: string } | null> {
  const answer = await fetch(serviceAddressOf(filePath), {
    credentials: 'include',
    headers: credentialHeaders(),
    signal: AbortSignal.timeout(RESTORE_READ_TIMEOUT_MS),
  });
  return answer.json();
}

function serviceAddressOf(filePath: string): string {
  return `${apiBase()}/files/${encodeURIComponent(filePath)}`;
}

function clearIfStill(deps: RestoreDeps, draft: DraftEntry): void {
  if (deps.readDraft(draft)?.savedAt === draft.savedAt) deps.clearDraft(draft);
}

/** Two offers of one stored draft have the same key. */
function draftKey(draft: DraftEntry): string {
  return `${draft.savedAt} ${draft.filePath}`;
}

function failure(message: string, status?: number): Error {
  return Object.assign(new Error(message), status === undefined ? {} : { status });
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
