// What is said of contractors' records. Tax ids, documents and the ways in which people are paid stay where they are.
import type {
  Contractor,
  ContractorApplication,
  ContractorFigures,
  ContractorTask,
  Job,
  TaskStatus,
} from '#shared/service/partners/contractors.ts';
import { sumByCurrency } from '#shared/service/partners/sums.ts';
import type { Person } from '../../accounts/people.ts';
import type { KeptApplication, KeptContractor, KeptJob, KeptTask } from './contractor-records.ts';

export function applicationAnswer(kept: KeptApplication): ContractorApplication {
  const { owner, taxId, idDocumentKey, payoutQrKey, payoutQrName, signatureImage, ...application } = kept;
  return {
    ...application,
    taxIdEnd: taxId?.slice(-3) ?? null,
    hasIdDocument: idDocumentKey !== undefined,
    hasPayoutQr: payoutQrKey !== undefined,
  };
}

export function contractorAnswer(kept: KeptContractor, { displayName }: Person): Contractor {
  const { payoutQrKey: key, payoutQrName: name = '', ...contractor } = kept;
  return { ...contractor, displayName, payoutQr: key ? { key, name } : null };
}

export function taskAnswer(kept: KeptTask, job: KeptJob | undefined): ContractorTask {
  const { contractorId, paymentReference, ...task } = kept;
  return { ...task, jobTitle: job?.title ?? '' };
}

export function jobAnswer(job: KeptJob): Job {
  return { ...job, payTotalCents: job.payPerTaskCents * job.deliverableCount };
}

/** For whoever has it: whatever staff have changed since counts for the next ones. */
export function asAgreed(job: KeptJob, tasks: readonly KeptTask[] = []): KeptJob {
  const [task] = tasks;
  if (!task) return job;
  const { payAmountCents: payPerTaskCents, currency, jobCompletionDays } = task;
  return {
    ...job,
    deliverableCount: tasks.length,
    payPerTaskCents,
    currency,
    completionDays: jobCompletionDays ?? 0,
  };
}

/** Each to the cent the sum of the tasks as they are kept. */
export function figuresOf(tasks: readonly KeptTask[]): ContractorFigures {
  const sum = (...statuses: TaskStatus[]) =>
    sumByCurrency(
      tasks
        .filter(({ status }) => statuses.includes(status))
        .map(({ payAmountCents: cents, currency }) => ({ cents, currency })),
    );
  return {
    underWay: sum('OPEN', 'WORKING'),
    waiting: sum('DONE'),
    approved: sum('APPROVED'),
    paid: sum('PAID'),
  };
}
