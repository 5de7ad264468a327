// A job as staff write it: what was typed into its fields, and the job that this makes.
import type { JobDraft, JobRow } from '#shared/service/partners/contractor-staff.ts';

export const NEW_JOB: JobDraft = {
  title: '',
  description: '',
  deliverableCount: 1,
  payPerTaskCents: 0,
  maxContractors: 1,
  completionDays: 14,
  status: 'DRAFT',
};

/** As typed. The pay is in whole units of the currency: "19.99". */
export type JobFields = Readonly<Record<Exclude<keyof JobDraft, 'status' | 'payPerTaskCents'> | 'pay', string>>;

export function fieldsOf(job: JobDraft | JobRow): JobFields {
  return {
    title: job.title,
    description: job.description,
    deliverableCount: String(job.deliverableCount),
    pay: (job.payPerTaskCents / 100).toFixed(2),
    maxContractors: String(job.maxContractors),
    completionDays: String(job.completionDays),
  };
}

/** The job as the service takes it, or the names of the fields that can't be as they are. */
export function readJob(fields: JobFields): Omit<JobDraft, 'status'> | (keyof JobFields)[] {
  const { title, description, deliverableCount, pay, maxContractors, completionDays } = fields;
  const payPerTaskCents = centsOf(pay);
  const isRight: Record<keyof JobFields, boolean> = {
    title: title.trim() !== '',
    description: true,
    deliverableCount: isWhole(deliverableCount, 1),
    pay: payPerTaskCents !== null,
    maxContractors: isWhole(maxContractors, 1),
    completionDays: isWhole(completionDays, 0),
  };
  const wrong = (Object.keys(isRight) as (keyof JobFields)[]).filter((name) => !isRight[name]);
  if (wrong.length > 0) return wrong;
  return {
    title,
    description,
    deliverableCount: Number(deliverableCount),
    payPerTaskCents: payPerTaskCents!,
    maxContractors: Number(maxContractors),
    completionDays: Number(completionDays),
  };
}

/** Null for what may mean several amounts, such as "1,000". */
export function centsOf(typed: string): number | null {
  const amount = /^(\d+)(?:[.,](\d{1,2}))?$/.exec(typed.trim());
  return amount && Math.round(Number(`${amount[1]}.${amount[2] ?? 0}`) * 100);
}

function isWhole(typed: string, least: number): boolean {
  return /^\d{1,5}$/.test(typed.trim()) && Number(typed) >= least;
}
