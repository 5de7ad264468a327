// The contractors' own side: they apply, see the open jobs, and keep their profile. Their tasks lie in `task-routes`.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { ContractorRoutes, TaskWorkRoutes } from '#shared/service/partners/contractors.ts';
import type { Person } from '../../accounts/people.ts';
import type { RoutesFor } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import type { PartnerMail } from '../partner-mail.ts';
import { applicant, partner } from '../partner-route.ts';
import type { StoredFiles } from '../stored-files.ts';
import { readTerms, termsInForce } from '../terms.ts';
import { applicationAnswer, asAgreed, contractorAnswer, figuresOf, jobAnswer } from './contractor-answers.ts';
import type { ContractorRecords, KeptApplication, KeptContractor } from './contractor-records.ts';
import { readApplication, readProfile } from './read-application.ts';

/**
 * Answers contractors and applicants about themselves: each handler starts from the signed-in
 * person and looks up their application, contractor record and tasks in the shared records. What
 * is sent goes through `readProfile` or `readApplication`, which return either the fields to keep
 * or a refusal that is passed on as it is. Records are changed only after all checks have passed,
 * so a refused request leaves them as they were. Answers are built by the functions of
 * `contractor-answers`, which hold back what isn't to be shown.
 */
export function contractorRoutes(
  records: ContractorRecords,
  files: StoredFiles,
  { tell }: Pick<PartnerMail, 'tell'>,
): RoutesFor<Omit<ContractorRoutes, keyof TaskWorkRoutes>> {
  const { applications, contractors, jobs, tasks } = records;
  const terms = readTerms(join(import.meta.dirname, 'terms'));
  const tasksOf = ({ id }: Person) => tasks.all.filter(({ contractorId }) => contractorId === id);
  // The last one counts, as somebody can have several: active contractors may apply again for
  // further jobs.
  const applicationOf = ({ id }: Person) => applications.all.findLast(({ owner }) => owner === id);

  return {
    'GET /contractor/me': partner(({ person }) => {
      const application = applicationOf(person);
      const contractor = contractors.find(person.id);
      const { summary: _summary, ...current } = termsInForce(terms);
      return {
        personId: person.id,
        application: application ? applicationAnswer(application) : null,
        contractor: contractor && contractorAnswer(contractor, person),
        figures: contractor && figuresOf(tasksOf(person)),
        terms: current,
      };
    }),

    'PATCH /contractor/me': partner(async ({ person, json }) => {
      const contractor = contractors.find(person.id);
      if (!contractor) return refusal(404, 'You aren’t one of our contractors');
      if (contractor.status !== 'ACTIVE')
        return refusal(409, 'You no longer work with us, so nothing here can be changed.');
      const profile = readProfile(person, await json(), files);
      if (profile instanceof Response) return profile;
      const paidTo = ({ payoutInfo, payoutQrKey }: KeptContractor) => [payoutInfo, payoutQrKey];
      // Compared by value, since the payout details come from JSON as a new object each time. The
      // profile is laid over the record first because `readProfile` leaves out the QR key when no
      // picture was sent; without that, its absence would look like a change.
      const isPaidElsewhere = !isDeepStrictEqual(paidTo(contractor), paidTo({ ...contractor, ...profile }));
      contractors.change(contractor, profile);
      // Somebody else may sit at their computer.
      if (isPaidElsewhere) tell(person.id, PAID_ELSEWHERE, '/contractor');
      return undefined;
    }),

    'POST /contractor/apply': applicant(async ({ person, json }) => {
      const given = await json();
      const own = applications.all.filter(({ owner }) => owner === person.id);
      // Searched among the person's own, so the id of somebody else's application is answered as
      // unknown.
      const before = own.find(({ id }) => id === given.applicationId) ?? null;
      if (given.applicationId !== undefined && !before) return refusal(404, 'There is no such application');
      const isSentAgain = before?.status === 'CHANGES_REQUESTED';
      // One that was sent back counts as undecided too: it has to be continued by its id, not
      // replaced by a new one.
      if (!isSentAgain && own.some(isUndecided))
        return refusal(409, 'You have applied already. The answer will stand on your page.');
      const isContractor = contractors.find(person.id)?.status === 'ACTIVE';
      // After a decision only an active contractor who names a job can apply again.
      if (!isSentAgain && own.length > 0 && !(isContractor && given.jobId))
        return refusal(409, 'Your application has been decided already.');
      const job = given.jobId === undefined ? null : jobs.find(given.jobId);
      // An application sent again without a job keeps the one it had.
      const jobId = job?.id ?? (isSentAgain ? before.jobId : undefined);
      // The job of an application that is sent again may have been closed meanwhile.
      if (given.jobId !== undefined && job?.status !== 'OPEN' && before?.jobId !== given.jobId)
        return refusal(404, 'This job isn’t open any more');
      // Looks at `jobId` rather than at what was given, so a job carried over from before is
      // checked as well.
      if (tasksOf(person).some((task) => task.jobId === jobId))
        return refusal(409, 'You have this job already.');
      const application = readApplication(person, given, before, files);
      if (application instanceof Response) return application;
      const createdAt = new Date().toISOString();
      // Sending again clears the staff's reason and starts the date anew.
      const sent = { ...application, jobId, status: 'PENDING' as const, reason: null, createdAt };
      // Changed in place, so it keeps its id and no second application appears.
      if (isSentAgain) return applications.change(before, sent);
      return applications.add({ ...sent, id: randomBytes(8).toString('hex') });
    }),

    'GET /contractor/jobs': partner(({ person }) => {
      const own = Map.groupBy(tasksOf(person), ({ jobId }) => jobId);
      const wanted = applicationOf(person)?.jobId;
      const shown = jobs.all.filter(({ id, status }) => status === 'OPEN' || own.has(id) || id === wanted);
      // For jobs of which the person has no task, `own.get` gives undefined and `asAgreed` returns
      // the job as it now stands.
      return { jobs: shown.map((job) => jobAnswer(asAgreed(job, own.get(job.id)))) };
    }),
  };
}

const PAID_ELSEWHERE = 'Where you are paid was changed. If that wasn’t you, write to us at once.';

function isUndecided({ status }: KeptApplication): boolean {
  return status === 'PENDING' || status === 'CHANGES_REQUESTED';
}
