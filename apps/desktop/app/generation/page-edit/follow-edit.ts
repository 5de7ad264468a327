/*
 * Polls the state of a page edit's job and puts each answer into the shown edit until the job
 * ends. A job that is done is handed to `land`, which settles the run; one that failed or was
 * stopped is given up and settled here. The generation ties the polling to one edit: `clearEdit`
 * raises the number, and the polling is then no longer wanted.
 */
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { SESSION_EXPIRED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { clearEdit, giveUp, type PageEditRun, type PageEdits, settle } from './edit-run.ts';
import { LANDED_HOLD_MS, land } from './land-page.ts';
import { stepOfView } from './steps.ts';

export const FIRST_POLL_MS = 300;
export const FAST_POLL_MS = 500;
export const FAST_FOR_MS = 20_000;
export const POLL_MS = 1200;

const log = createLogger('page-edit');

export function followPageEdit(edits: PageEdits, run: PageEditRun, generation: number): void {
  const isCurrent = () => edits.generation === generation;
  let isSignedOut = false;
  void followJob({
    isWanted: () => isCurrent() && Boolean(run.jobId),
    firstMs: FIRST_POLL_MS,
    everyMs: ({ ageMs }) => (ageMs < FAST_FOR_MS ? FAST_POLL_MS : POLL_MS),
    ask: () => ask('GET /ai/page-edit-inline/:job', { job: run.jobId! }, ASKS_ONCE),
    missed(failure) {
      const status = statusOf(failure) ?? 0;
      log.warn('[page-edit-inline] state read failed — trying again', status);
      // The change goes on, and lands once the person has signed in again.
      if (status === 401 && !isSignedOut) sendWindowEvent(SESSION_EXPIRED_EVENT);
      // The event goes out for the first 401 of a row. After 401, 401, 500, 401 it has been sent
      // twice, because the 500 resets the flag.
      isSignedOut = status === 401;
    },
    hear(view) {
      const isLookingUp = stepOfView(view) === 'lookup';
      // `sawLookup` stays true once a lookup was seen, also when later answers are in another
      // phase.
      edits.shown.update((shown) => shown && { ...shown, view, sawLookup: shown.sawLookup || isLookingUp });
      if (view.status === 'done') {
        void land(edits, run, view, generation);
      } else if (view.status === 'failed' || view.status === 'stopped') {
        // `giveUp` needs the shown edit and the run's `quiet` option, so it has to come before
        // `clearEdit`, which empties both.
        giveUp(edits, view);
        settle(run, { ok: false });
        if (view.status === 'stopped') setTimeout(() => isCurrent() && clearEdit(edits), LANDED_HOLD_MS);
        else if (run.opts.quiet) clearEdit(edits);
      } else return undefined;
      return true;
    },
  });
}

const ASKS_ONCE = { noRetry: true, silent: true, credentials: 'include' } as const;
