// The job is done: the open page shows the edited file, and what has changed in it glows.
import type { InlineEditJobState } from '#shared/page/making/page-edit-job.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';
import { changedIds } from './changed-ids.ts';
import {
  clearEdit,
  letSave,
  type PageEditOutcome,
  type PageEditRun,
  type PageEdits,
  settle,
} from './edit-run.ts';
import { forgetRecord } from './resume-record.ts';

export const LANDED_HOLD_MS = 5000;
export const NOTE_HOLD_MS = 12_000;
const ARRIVES_WITHIN_MS = 2000;
const LOOK_EVERY_MS = 250;
/** The page may still be settling, or be on its way to another slide. */
const GLOW_AFTER_MS = [700, 1600];

const log = createLogger('page-edit');

/**
 * The order counts: the page shows the edit, the step is kept, saving goes on, and only then does
 * the run hear its outcome. After each wait the generation is checked again, since the edit may
 * have been cleared meanwhile.
 */
export async function land(
  edits: PageEdits,
  run: PageEditRun,
  done: Extract<InlineEditJobState, { status: 'done' }>,
  generation: number,
): Promise<void> {
  const isCurrent = () => edits.generation === generation;
  const show = (change: object) => edits.shown.update((shown) => shown && { ...shown, ...change });
  show({ scan: 'done' });
  forgetRecord(run.pagePath);
  if (done.edits > 0) {
    await showEdited(edits, run, isCurrent, show);
    if (isCurrent()) edits.host.keepStep(done.changed);
    const after = await edits.host.readServer(run.pagePath).catch(() => null);
    // For an outdated run `clearEdit` has already ended its hold, and `endHold` may now belong to
    // a newer edit.
    if (isCurrent()) letSave(edits);
    settle(run, after === null ? { ok: false } : outcomeOf(run, after));
    // An empty `before` can't be compared, so the job's own list is used. When the file couldn't
    // be read, the message still goes out, with no ids.
    const ids = after === null ? [] : run.before ? changedIds(run.before, after) : done.changed;
    for (const ms of GLOW_AFTER_MS) {
      setTimeout(() => {
        if (!isCurrent() || edits.host.current()?.filePath !== run.pagePath) return;
        edits.host.sendToFrame('page-edit:landed', { ids, nonce: run.jobId });
      }, ms);
    }
  } else {
    letSave(edits);
    settle(run, { ok: false, ...(done.note && { note: done.note }) });
  }
  // A hold of 0 clears the edit before the first glow at 700 ms, and the raised generation then
  // drops both glows. With 5000 both come first.
  setTimeout(() => isCurrent() && clearEdit(edits), holdOf(edits, run, done));
}

function outcomeOf({ pagePath, before }: PageEditRun, after: string): PageEditOutcome {
  return { ok: true, pagePath, before, after };
}

async function showEdited(
  { host }: PageEdits,
  run: PageEditRun,
  isCurrent: () => boolean,
  show: (change: object) => void,
): Promise<void> {
  const { pagePath, before, opts } = run;
  const openText = () => {
    const open = host.current();
    return open?.filePath === pagePath ? open.content : null;
  };
  // Where edits come in by themselves, the page gets up to two seconds, looked at every 250 ms;
  // otherwise the loop doesn't run at all.
  const until = Date.now() + (host.bringsEdits() ? ARRIVES_WITHIN_MS : 0);
  while (isCurrent() && openText() === before && Date.now() < until) {
    await pause(LOOK_EVERY_MS);
  }
  const open = isCurrent() ? openText() : null;
  // A quiet run leaves a page alone whose text is no longer the one it started from, whether the
  // edit or the person changed it.
  if (open === null || (opts.quiet && open !== before)) return;
  const stored = await host.readServer(pagePath).catch(() => null);
  // The open text is read anew here, because it may have changed while the file was being fetched.
  if (stored === null || stored === openText()) return;
  log.info('[page-edit-inline] the open page differs from the file — reloading it');
  show({ landing: await host.reloadFromServer(pagePath) });
}

/** How long the finished run stays on screen. */
function holdOf(
  edits: PageEdits,
  { opts }: PageEditRun,
  { edits: count, note }: Extract<InlineEditJobState, { status: 'done' }>,
): number {
  // A note counts only when nothing was edited. Such a note and an outvoted change stay for 12
  // seconds instead of 5, unless the caller shows the outcome itself.
  const isNote = count === 0 && Boolean(note);
  if (opts.quiet || (isNote && opts.callerShowsNote)) return 0;
  return isNote || edits.shown.get()?.landing === 'outvoted' ? NOTE_HOLD_MS : LANDED_HOLD_MS;
}
