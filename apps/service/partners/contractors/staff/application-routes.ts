// Who applies for paid work, and whoever was accepted.
import type { ContractorRow, ContractorStaffRoutes } from '#shared/service/partners/contractor-staff.ts';
import { DONE_STATUSES } from '#shared/service/partners/contractors.ts';
import type { RoutesFor } from '../../../serving/area.ts';
import { ofStaff } from '../../../serving/of-staff.ts';
import { refusal } from '../../../serving/refusal.ts';
import { wholeText } from '../../../serving/whole-text.ts';
import { newestFirst, pageOf } from '../../list-pages.ts';
import { decided, sentAnew } from '../../sent-application.ts';
import { applicationAnswer, figuresOf } from '../contractor-answers.ts';
import type { KeptApplication, KeptContractor, KeptTask } from '../contractor-records.ts';
import type { StaffWork } from './staff-routes.ts';

/**
 * Answers the requests of staff about applications and about the contractors who come out of them.
 * An approval copies the application into a contractor record under the applicant's own id, so one
 * person has one record, which revoke and reinstate then switch between two statuses. The lists
 * join in names and sums from the other records at the time of the request. A decision or a switch
 * that succeeds returns nothing; a refusal comes back as a Response.
 */
type Routes = Pick<
  ContractorStaffRoutes,
  Extract<
    keyof ContractorStaffRoutes,
    `${string}/contractors/applications${string}` | `${string}/contractors/contractors${string}`
  >
>;

export function applicationRoutes({ records, files, nameOf, tell }: StaffWork): RoutesFor<Routes> {
  const { applications, contractors, jobs, tasks } = records;
  // An empty orgName has to give way to the person's name, hence || and not ??. The title is null
  // when no job is found for the application.
  const aboutApplication = (application: KeptApplication) => ({
    name: application.orgName || nameOf(application.owner),
    jobTitle: jobs.find(application.jobId)?.title ?? null,
  });
  const fileOf = (key: string | undefined) => {
    const file = files.find(key);
    return file && { key: file.key, name: file.name, contentType: file.type };
  };
  return {
    'GET /sys-admin/contractors/applications': ofStaff(({ query }) =>
      pageOf(newestFirst(applications.all), query, (application) => {
        const { id, status, type, country, occupation, createdAt } = application;
        return { id, status, type, country, occupation, createdAt, ...aboutApplication(application) };
      }),
    ),
    'GET /sys-admin/contractors/applications/:application': ofStaff(({ param }) => {
      const application = applications.find(param('application'));
      return (
        (application && {
          ...applicationAnswer(application),
          ...aboutApplication(application),
          idDocument: fileOf(application.idDocumentKey),
          payoutQr: fileOf(application.payoutQrKey),
        }) ??
        nowhere()
      );
    }),
    'POST /sys-admin/contractors/applications/:application/:action': ofStaff(async ({ param, json }) => {
      const given = await json();
      const reason = wholeText(given.reason, 2000);
      // Looked up after the body has been awaited. Nothing is awaited from here on, so no other
      // request can decide about the same application between the check and the change.
      const application = applications.find(param('application'));
      if (!application) return nowhere();
      // sentAnew goes first: an application that was sent again since the staff member looked at
      // it is refused before the decision itself counts. Only if it has no objection does decided
      // weigh status, action and reason, and give either a refusal or the fields to change.
      const outcome = sentAnew(application, given.seen) ?? decided(application.status, param('action'), reason);
      if (outcome instanceof Response) return outcome;
      if (outcome.status === 'APPROVED') accept(application);
      applications.change(application, outcome);
      tell(application.owner, 'There is an answer to your application for paid work.', '/contractor');
    }),
    'GET /sys-admin/contractors/contractors': ofStaff(({ query }) => {
      // Groups the tasks once for the whole request instead of searching them for each row. A
      // contractor without tasks has no group, hence the empty list below.
      const work = Map.groupBy(tasks.all, ({ contractorId }) => contractorId);
      return pageOf(contractors.all, query, (contractor) => rowOf(contractor, work.get(contractor.id) ?? []));
    }),
    'POST /sys-admin/contractors/contractors/:contractor/revoke': ofStaff(({ param }) =>
      turn(param('contractor'), 'REVOKED', 'They get no new work already.'),
    ),
    'POST /sys-admin/contractors/contractors/:contractor/reinstate': ofStaff(({ param }) =>
      turn(param('contractor'), 'ACTIVE', 'They work here already.'),
    ),
  };

  function turn(id: string, status: KeptContractor['status'], isAlready: string): Response | undefined {
    const contractor = contractors.find(id);
    if (!contractor) return nowhere();
    // A repeat ends here with 409, so the person isn't told twice.
    if (contractor.status === status) return refusal(409, isAlready);
    contractors.change(contractor, { status });
    tell(id, 'There is news about your work as a contractor.', '/contractor');
    return undefined;
  }

  /** Whoever works here already keeps what they have written about themselves since. */
  function accept(application: KeptApplication): void {
    const known = contractors.find(application.owner);
    // Somebody REVOKED goes on from here: their record is overwritten with the new application and
    // becomes ACTIVE again, under the same id.
    if (known?.status === 'ACTIVE') return;
    const { owner: id, contactEmail, contactPhone, address, occupation } = application;
    const { portfolioUrls, payoutInfo, payoutQrKey, payoutQrName } = application;
    const contact = { contactEmail, contactPhone, address, occupation, portfolioUrls };
    const contractor: KeptContractor = {
      id,
      status: 'ACTIVE',
      ...contact,
      payoutInfo,
      payoutQrKey,
      payoutQrName,
    };
    if (known) contractors.change(known, contractor);
    else contractors.add(contractor);
  }

  function rowOf({ id, status, contactEmail }: KeptContractor, own: readonly KeptTask[]): ContractorRow {
    // Both are lists with one sum for each currency, as cents of different currencies can't be
    // added up.
    const { approved: owed, paid } = figuresOf(own);
    const doneCount = own.filter((task) => DONE_STATUSES.includes(task.status)).length;
    return { id, status, contactEmail, displayName: nameOf(id), taskCount: own.length, doneCount, owed, paid };
  }
}

function nowhere(): Response {
  return refusal(404, 'There is no such record');
}
