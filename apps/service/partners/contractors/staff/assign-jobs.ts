// Hands out jobs: each contractor gets all tasks of a job, for the pay that it says at that moment. Nobody gets a job twice, and
// a job has no more people than it is for.
import type { AssignmentResult } from '#shared/service/partners/contractor-staff.ts';
import type { ContractorRecords, KeptJob, KeptTask } from '../contractor-records.ts';

export interface Assignment {
  jobId: string;
  contractorId: string;
  /** By which the result names it. */
  id: string;
}

/** What can't be done is left out, and says why; all else is done. */
export function assignJobs(
  { jobs, contractors, tasks }: ContractorRecords,
  wanted: readonly Assignment[],
  goal: string,
): AssignmentResult {
  const made: KeptTask[] = [];
  const results = wanted.map(({ id, jobId, contractorId }): { id: string; error?: string } => {
    const job = jobs.find(jobId);
    if (!job) return { id, error: 'There is no such job' };
    if (contractors.find(contractorId)?.status !== 'ACTIVE') return { id, error: 'They get no new work' };
    const sharers = new Set([...tasks.all, ...made].filter(isOf(job)).map((task) => task.contractorId));
    if (sharers.has(contractorId)) return { id, error: 'They have this job already' };
    if (sharers.size >= job.maxContractors) return { id, error: `“${job.title}” has all its contractors` };
    made.push(...tasksOf(job, contractorId, goal));
    return { id };
  });
  if (made.length > 0) tasks.add(...made);
  return { totalTasks: made.length, assigned: results.filter(({ error }) => !error).length, results };
}

function isOf({ id }: KeptJob): (task: KeptTask) => boolean {
  return ({ jobId }) => jobId === id;
}

function tasksOf(job: KeptJob, contractorId: string, goal: string): KeptTask[] {
  return Array.from({ length: job.deliverableCount }, (_, at) => ({
    id: crypto.randomUUID(),
    jobId: job.id,
    contractorId,
    seq: at + 1,
    status: 'OPEN',
    payAmountCents: job.payPerTaskCents,
    currency: job.currency,
    jobCompletionDays: job.completionDays,
    startedAt: null,
    goal,
    resultUrls: [],
    postUrls: [],
    resultUploads: [],
    comments: [],
    paymentReference: null,
  }));
}
