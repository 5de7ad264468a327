// The one save that failed and waits for another try. Its page is a draft meanwhile, so nothing depends on the retry.
import { type LivePage, livePage } from '../live-page.ts';
import { isSettledElsewhere, keepDraft } from './keep-draft.ts';
import { setSaveStatus } from './save-status.ts';

/** The last wait repeats. */
export const RETRY_BACKOFF_MS = [2000, 5000, 15_000, 30_000, 60_000];

type Save = (page: LivePage, attempt: number) => Promise<unknown>;

interface PendingSave {
  page: LivePage;
  attempt: number;
  save: Save;
}

let pending: PendingSave | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/** `save` is the way to try again. */
export function scheduleRetry(page: LivePage, attempt: number, save: Save): void {
  keepDraft(page, 'network');
  if (anotherPageIsOpen(page)) return;
  pending = { page, attempt, save };
  if (livePage() === page) setSaveStatus('retrying');
  clearTimeout(timer);
  timer = setTimeout(
    () => retry(attempt + 1),
    RETRY_BACKOFF_MS[Math.min(attempt, RETRY_BACKOFF_MS.length - 1)],
  );
}

/** Tries at once: the connection is back, or the person asked for it. */
export function kickRetryQueue(): void {
  if (!pending) return;
  clearTimeout(timer);
  if (!anotherPageIsOpen(pending.page)) retry(pending.attempt);
}

/** The page is saved, or its draft is being settled: a late retry would write an older text. */
export function forgetRetry(page?: LivePage): void {
  if (page && pending?.page !== page) return;
  clearTimeout(timer);
  pending = null;
}

function retry(attempt: number): void {
  const waiting = pending;
  pending = null;
  // A page that was left for another one is saved once the connection is back, and its draft is offered when it opens again.
  if (!waiting || anotherPageIsOpen(waiting.page)) return;
  const { page, save } = waiting;
  if (livePage() === page || !isSettledElsewhere(page)) void save(page, attempt);
}

function anotherPageIsOpen(page: LivePage): boolean {
  const open = livePage();
  return open !== null && open !== page;
}
