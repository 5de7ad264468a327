// The jobs that there are, and who gets them.
import type { ContractorStaffRoutes, JobDraft } from '#shared/service/partners/contractor-staff.ts';
import type { JobStatus } from '#shared/service/partners/contractors.ts';
import { LIST_PAGE } from '#shared/service/partners/staff-lists.ts';
import type { RoutesFor } from '../../../serving/area.ts';
import { ofStaff } from '../../../serving/of-staff.ts';
import { refusal } from '../../../serving/refusal.ts';
import { wholeText } from '../../../serving/whole-text.ts';
import { pageOf } from '../../list-pages.ts';
import { jobAnswer } from '../contractor-answers.ts';
import { assignJobs } from './assign-jobs.ts';
import type { StaffWork } from './staff-routes.ts';

/**
 * Lets staff list, write, edit, open, close and hand out jobs. What is sent for a new or an edited
 * job passes through readDraft, which gives either the checked fields or the refusal to send back.
 * Both ways of handing out, many jobs to one person and one job to many people, become the same
 * list of pairs for assignJobs, and mails go out only for what it did assign. Opening and closing
 * have a route of their own, so an edit leaves the status alone.
 */
type Routes = Pick<
  ContractorStaffRoutes,
  Extract<keyof ContractorStaffRoutes, `${string}/contractors/jobs${string}`>
>;

const STATUSES: readonly JobStatus[] = ['DRAFT', 'OPEN', 'CLOSED'];
/**
 * A Map and not a plain object, because the action comes from the request: 'constructor' would
 * find something on an object, but finds nothing here and ends in 404.
 */
const OUTCOMES = new Map<string, JobStatus>([
  ['open', 'OPEN'],
  ['close', 'CLOSED'],
]);

export function jobRoutes({ records, tell }: StaffWork): RoutesFor<Routes> {
  const { jobs, tasks } = records;
  const tellOf = (contractorId: string): void =>
    tell(contractorId, 'There is new work for you.', '/contractor/tasks');
  return {
    'GET /sys-admin/contractors/jobs': ofStaff(({ query }) => {
      const handedOut = Map.groupBy(tasks.all, ({ jobId }) => jobId);
      // toReversed makes a copy, so the kept list isn't turned round. A job that nobody has yet
      // gets an empty contractorIds.
      return pageOf(jobs.all.toReversed(), query, (job) => ({
        ...jobAnswer(job),
        contractorIds: [...new Set(handedOut.get(job.id)?.map(({ contractorId }) => contractorId))],
      }));
    }),
    'POST /sys-admin/contractors/jobs': ofStaff(async ({ json }) => {
      const given = await json();
      const draft = readDraft(given);
      if (draft instanceof Response) return draft;
      const id = crypto.randomUUID();
      const status = STATUSES.find((one) => one === given.status) ?? 'DRAFT';
      jobs.add({ id, ...draft, currency: 'USD', status });
      return { id };
    }),
    'PATCH /sys-admin/contractors/jobs/:job': ofStaff(async ({ param, json }) => {
      const draft = readDraft(await json());
      const job = jobs.find(param('job'));
      if (!job) return nowhere();
      if (draft instanceof Response) return draft;
      // The draft holds neither status nor currency, so both stay. Tasks already handed out have
      // their own copy of pay and days: a rise from 1999 to 5000 cents leaves them at 1999.
      jobs.change(job, draft);
    }),
    'POST /sys-admin/contractors/jobs/assign-many': ofStaff(async ({ json }) => {
      const { jobIds, contractorId, goal } = await json();
      const chosen = idsIn(jobIds);
      if (!chosen) return tooMany();
      // The job's id names each result here, because the contractor is the same throughout; in the
      // route below it is the contractor's id.
      const wanted = chosen.map((id) => ({ id, jobId: id, contractorId: String(contractorId) }));
      const result = assignJobs(records, wanted, wholeText(goal, 5000));
      if (result.totalTasks > 0) tellOf(String(contractorId));
      return result;
    }),
    'POST /sys-admin/contractors/jobs/:job/assign-contractors': ofStaff(async ({ param, json }) => {
      const { contractorIds, goal } = await json();
      const chosen = idsIn(contractorIds);
      if (!chosen) return tooMany();
      // Without this check an unknown job would come back as one error for each contractor, and
      // not as a 404.
      if (!jobs.find(param('job'))) return nowhere();
      const wanted = chosen.map((id) => ({ id, jobId: param('job'), contractorId: id }));
      const result = assignJobs(records, wanted, wholeText(goal, 5000));
      for (const { id, error } of result.results) if (!error) tellOf(id);
      return result;
    }),
    'POST /sys-admin/contractors/jobs/:job/:action': ofStaff(({ param }) => {
      const job = jobs.find(param('job'));
      const status = OUTCOMES.get(param('action'));
      if (!job || !status) return nowhere();
      // Two moves are refused: to the status that the job has already, and from DRAFT straight to
      // CLOSED. A closed job may be opened again.
      if (job.status === status || (job.status === 'DRAFT' && status === 'CLOSED'))
        return refusal(409, 'The job is no longer what it was: look at it again.');
      jobs.change(job, { status });
    }),
  };
}

/** Refused with the first thing that can't be. */
function readDraft(given: Partial<Record<keyof JobDraft, unknown>>): Omit<JobDraft, 'status'> | Response {
  const title = wholeText(given.title, 200);
  if (!title) return refusal(400, 'Give the job a title.');
  const whole = (name: keyof typeof LIMITS): number | null => {
    const value = given[name];
    const [least, most] = LIMITS[name];
    // Only whole numbers pass, so '5', 19.5 and a missing field all give null. Zero is valid for
    // pay and days, which is why the checks below compare with null instead of asking whether
    // there is a value.
    return Number.isInteger(value) && Number(value) >= least && Number(value) <= most ? Number(value) : null;
  };
  const deliverableCount = whole('deliverableCount');
  const payPerTaskCents = whole('payPerTaskCents');
  const maxContractors = whole('maxContractors');
  const completionDays = whole('completionDays');
  if (deliverableCount === null) return refusal(400, 'A job has between 1 and 200 tasks for each contractor.');
  if (payPerTaskCents === null) return refusal(400, 'This can’t be the pay for a task.');
  if (maxContractors === null) return refusal(400, 'A job is for at least one contractor.');
  if (completionDays === null) return refusal(400, 'Say in whole days how long the job may take.');
  const description = wholeText(given.description, 20_000);
  return { title, description, deliverableCount, payPerTaskCents, maxContractors, completionDays };
}

const LIMITS = {
  deliverableCount: [1, 200],
  payPerTaskCents: [0, 100_000_000],
  maxContractors: [1, 10_000],
  completionDays: [0, 3650],
} as const;

/** Each once; null for more than a list shows. */
function idsIn(given: unknown): string[] | null {
  // Doubles go before the count, so they don't use up the limit. Anything but an array becomes an
  // empty list, with which a route assigns nothing and still answers.
  const ids = [...new Set(Array.isArray(given) ? given.map(String) : [])];
  return ids.length > LIST_PAGE ? null : ids;
}

function tooMany(): Response {
  return refusal(400, `At most ${LIST_PAGE} can be assigned at once.`);
}

function nowhere(): Response {
  return refusal(404, 'There is no such job');
}
