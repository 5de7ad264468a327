// What the log of a verification has: what was found, what was asked of models, and which repairs were tried.
import type {
  Finding,
  FixAttempt,
  LogStep,
  LogStepBody,
  VerifyFix,
} from '#shared/service/admin/page-verify.ts';
import { chanceOf } from '../history/chance-of.ts';
import type { VerificationEnd } from '../history/verifications.ts';
import { isOpen, type Job } from './all-jobs.ts';
import { FLAKY_FINDING, SAMPLE_FAULTS, type SampleFault, SIDE_FINDINGS } from './sample-faults.ts';

/** Before that, repairs had no price. */
const PRICED_SINCE = Date.parse('2026-09-27T00:00:00.000Z');

/**
 * What a completed job's fix says for each end. An end that is missing here has no proven repair:
 * `fixOf` and `attemptsOf` both test for that.
 */
const WRITTEN: Partial<Record<VerificationEnd, VerifyFix>> = {
  solved: { committed: true, allResolved: true, proven: true },
  partly: { committed: true, proven: true },
  waits: { fixReady: true, proven: true },
  changed: { proven: true, commit: 'the page has changed' },
  unsaid: { proven: true },
};

/** Null for a job that has tried none. */
export function fixOf(job: Job): VerifyFix | null {
  // The calls are those that had finished by the time the job was looked at, so sums and attempts
  // grow while it runs.
  const { calls, mode, end, at } = job;
  if (calls.length === 0) return null;
  const sum = (of: 'tokensIn' | 'tokensOut' | 'costUsd') => calls.reduce((total, call) => total + call[of], 0);
  // The end is settled from the start, so the status must be asked too: a job that staff stopped
  // may have the end `solved` and still has proven nothing. In shadow mode a fix is only `proven`,
  // never committed.
  const isProven = !isOpen(job) && job.status === 'COMPLETED' && WRITTEN[end] !== undefined;
  return {
    ...(isProven && (mode === 'shadow' ? { proven: true } : WRITTEN[end])),
    tokens: { in: sum('tokensIn'), out: sum('tokensOut') },
    ...(at >= PRICED_SINCE && { costUsd: sum('costUsd') }),
    attempts: attemptsOf(job),
  };
}

export function findingsOf(job: Job): Finding[] {
  const { status, end } = job;
  // Nothing is found before a job has started, nor for ends that have no findings to show. Other
  // ends show theirs as soon as the job runs.
  if (status === 'QUEUED' || ['clean', 'untold', 'failed', 'lost'].includes(end)) return [];
  if (end === 'flaky') return [FLAKY_FINDING];
  return [...faultsOf(job).map(({ finding }) => finding), ...SIDE_FINDINGS, FLAKY_FINDING];
}

/** A page has the same one each time. */
function faultsOf({ filePath, end }: Job): SampleFault[] {
  // The path alone picks the fault. A second one, for `partly`, is the next in the list and wraps
  // around: with four faults, 3 is followed by 0.
  const first = Math.floor(chanceOf('fault', filePath) * SAMPLE_FAULTS.length);
  const second = (first + 1) % SAMPLE_FAULTS.length;
  return [SAMPLE_FAULTS[first]!, ...(end === 'partly' ? [SAMPLE_FAULTS[second]!] : [])];
}

/**
 * Makes up the tries of each round: two candidates in the first, one in each later round. Only the
 * very last try of a completed job can be proven. With two calls and the end `solved`, both
 * candidates of round 1 fail and the one of round 2 holds; with a single call, its second
 * candidate does.
 */
function attemptsOf(job: Job): FixAttempt[] {
  const faults = faultsOf(job);
  const isProven = job.status === 'COMPLETED' && WRITTEN[job.end] !== undefined;
  return job.calls.flatMap((_, index): FixAttempt[] => {
    const isLast = isProven && index === job.calls.length - 1;
    const tried = index === 0 ? 2 : 1;
    return Array.from({ length: tried }, (_, at) => {
      const proven = isLast && at === tried - 1;
      // A proven try mends one fault. For `partly`, which has two, one is left; for `solved` none
      // is.
      const resolved = Number(proven);
      const summary = proven ? faults[0]!.summary : at === 0 ? 'Takes the element out' : 'Hides the element';
      return { round: index + 1, candidate: at + 1, proven, resolved, left: faults.length - resolved, summary };
    });
  });
}

/** All of them, with their texts. */
export function stepsOf(job: Job): LogStepBody[] {
  if (job.status === 'QUEUED') return [];
  const findings = findingsOf(job);
  const attempts = attemptsOf(job);
  const steps: Omit<LogStepBody, 'seq'>[] = [
    { type: 'pv-report', meta: { at: timeOf(job.startedAt) }, findings },
  ];
  // Rounds count from 1 here as in `attemptsOf`, which is how a call finds its tries.
  for (const [index, { at, callId, vendor, ms, tokensIn, tokensOut }] of job.calls.entries()) {
    const round = index + 1;
    const tried = attempts.filter((attempt) => attempt.round === round);
    const meta = { round, at: timeOf(at), callId, vendor, ms, tokensIn, tokensOut };
    const reply = tried.map((attempt) => patchOf(job, attempt)).join('\n\n');
    steps.push({ type: 'pv-ai-call', meta, prompt: promptOf(job, round), reply });
    for (const attempt of tried) {
      // The zero needs its own case, because `slice(-0)` would give all the faults. A proven try
      // mends the first fault, so what is left is taken from the end.
      const left = attempt.left === 0 ? [] : faultsOf(job).slice(-attempt.left);
      // Tries are dated to when the model's answer was complete.
      const meta = { ...attempt, at: timeOf(at + ms) };
      steps.push({
        type: 'pv-attempt',
        meta,
        patch: patchOf(job, attempt),
        findings: left.map(({ finding }) => finding),
      });
    }
  }
  // An open job has no final step yet. For one that staff stopped, the end is the moment of the
  // stop.
  if (!isOpen(job)) steps.push({ type: 'pv-final', meta: { at: timeOf(job.endedAt) } });
  // Numbered before `stepRows` leaves any out, so a step has the same `seq` in the short list as
  // in the full one, and the short list may have gaps.
  return steps.map((step, index) => ({ seq: index + 1, ...step }));
}

/** As it stands in the list of steps. Without full capture nobody has kept the tries one by one. */
export function stepRows(job: Job, isFull: boolean): LogStep[] {
  return stepsOf(job)
    .filter(({ type }) => isFull || type !== 'pv-attempt')
    .map(({ seq, type, meta }) => ({ seq, type, meta }));
}

const timeOf = (time: number): string => new Date(time).toISOString();

function patchOf(job: Job, { proven }: FixAttempt): string {
  // Patches are only for the first fault, the one that a proven try mends. A try that didn't hold
  // replaces the text with nothing.
  const [{ search, replace }] = faultsOf(job) as [SampleFault];
  return `<<<<<<< SEARCH\n${search}\n=======\n${proven ? replace : ''}\n>>>>>>> REPLACE`;
}

/**
 * Names all the job's faults in each round, and from the second round on says that the earlier
 * repairs failed.
 */
function promptOf(job: Job, round: number): string {
  const faults = faultsOf(job);
  const again = 'The repairs of the round before didn’t hold. Try another way.\n\n';
  return `A page was opened in a real browser, and these faults were found.
Answer with patches that mend them and change nothing else.

${round > 1 ? again : ''}# Faults

${JSON.stringify(
  faults.map(({ finding }) => finding),
  null,
  2,
)}

# Page: ${job.filePath}

${faults.map(({ search }) => search).join('\n…\n')}
`;
}
