// What staff are asked before jobs are handed out, and told afterwards.
import type { AssignmentResult, JobRow } from '#shared/service/partners/contractor-staff.ts';
import { showConfirmOverlay, showToast } from '../../../../core/kit/notices/notices.ts';
import { countedWords } from '../counted-words.ts';
import { moneyWords } from '../money-words.ts';

/** Several jobs for one contractor. */
export function confirmJobs(jobs: readonly JobRow[]): Promise<boolean> {
  // Adds up the tasks of each job for one contractor: jobs of 2 and 1 tasks give "3 tasks".
  const tasks = countedWords(
    jobs.reduce((sum, { deliverableCount }) => sum + deliverableCount, 0),
    'task',
  );
  // Each amount goes along with its own currency, as dollars and euros have no common sum.
  const worth = moneyWords(jobs.map(({ payTotalCents: cents, currency }) => ({ cents, currency })));
  return showConfirmOverlay(
    `This creates ${tasks} across ${countedWords(jobs.length, 'job')}, worth ${worth} in total.`,
    { title: `Assign ${tasks}?`, confirmLabel: 'Assign' },
  );
}

/** One job for several contractors. */
export function confirmContractors(job: JobRow, contractors: number): Promise<boolean> {
  const { title, deliverableCount, payTotalCents, currency } = job;
  // Here deliverableCount and payTotalCents stand for one contractor's share, so both are
  // multiplied: 3 tasks worth 5997 cents, for 2 contractors, are 6 tasks worth 11994 cents.
  const tasks = countedWords(deliverableCount * contractors, 'task');
  const each = `${deliverableCount} each for ${countedWords(contractors, 'contractor')}`;
  const worth = moneyWords([{ cents: payTotalCents * contractors, currency }]);
  return showConfirmOverlay(`This creates ${tasks} — ${each}, worth ${worth} in total.`, {
    title: `Assign "${title}"?`,
    confirmLabel: 'Assign',
  });
}

/**
 * In this result assigned counts jobs; in the one for tellContractors it counts contractors.
 */
export function tellJobs({ totalTasks, assigned, results }: AssignmentResult): void {
  const made = `${countedWords(totalTasks, 'task')} across ${countedWords(assigned, 'job')}`;
  // The space leads the word because tell puts it straight after the number: "2 job(s) failed".
  // The empty one gives "1 failed".
  tell(totalTasks, made, results, ' job(s)');
}

export function tellContractors({ totalTasks, assigned, results }: AssignmentResult): void {
  const made = `${countedWords(totalTasks, 'task')} for ${countedWords(assigned, 'contractor')}`;
  tell(totalTasks, made, results, '');
}

/** What has failed is said with its number and its first reason. */
function tell(tasks: number, made: string, results: AssignmentResult['results'], what: string): void {
  // Results without an error add nothing to the list. A single error is enough to make the whole
  // notice an error, though it still says how many tasks were created.
  const errors = results.flatMap(({ error }) => error ?? []);
  if (errors.length === 0) showToast(`Created ${made}.`, { kind: 'success' });
  else
    showToast(`Created ${tasks} tasks. ${errors.length}${what} failed: ${errors[0]}`, {
      kind: 'error',
    });
}
