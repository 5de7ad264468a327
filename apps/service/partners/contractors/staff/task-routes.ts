// The work that was handed out: what has come of it, what staff say to it, and what was paid.
import type { ContractorStaffRoutes } from '#shared/service/partners/contractor-staff.ts';
import type { PayoutInfo, TaskStatus } from '#shared/service/partners/contractors.ts';
import type { RoutesFor } from '../../../serving/area.ts';
import { ofStaff } from '../../../serving/of-staff.ts';
import { refusal } from '../../../serving/refusal.ts';
import { wholeText } from '../../../serving/whole-text.ts';
import { pageOf } from '../../list-pages.ts';
import { taskAnswer } from '../contractor-answers.ts';
import type { KeptTask } from '../contractor-records.ts';
import { readUploads } from '../read-uploads.ts';
import type { StaffWork } from './staff-routes.ts';

/**
 * Lists handed-out tasks for staff, shows one in detail, takes staff's comments and moves tasks
 * from status to status. The handlers share `records`: they look a task up there and write through
 * `tasks.change`. `ACTIONS` says from which status an action may start, so DONE can become
 * APPROVED and APPROVED can become PAID, while no action leaves PAID. Single and bulk payments
 * both end in `pay`, which keeps status, reference and message together. The contractor is told of
 * a reopened or paid task, not of an approval.
 */
type Routes = Pick<
  ContractorStaffRoutes,
  Extract<keyof ContractorStaffRoutes, `${string}/contractors/tasks${string}`>
>;

/** What staff do with a task, and as what it has to stand for that. */
const ACTIONS: Readonly<Record<string, { from: readonly TaskStatus[]; to: TaskStatus }>> = {
  approve: { from: ['DONE'], to: 'APPROVED' },
  reopen: { from: ['DONE', 'APPROVED'], to: 'WORKING' },
  pay: { from: ['APPROVED'], to: 'PAID' },
};

const NO_PAYOUT: PayoutInfo = { accountName: '', accountEmail: '', accountPhone: '', note: '' };

export function taskRoutes({ records, files, nameOf, tell }: StaffWork): RoutesFor<Routes> {
  const { tasks, contractors, jobs } = records;
  return {
    'GET /sys-admin/contractors/tasks': ofStaff(({ query }) => {
      // A parameter that is missing or empty doesn't narrow the list; if both are given, both must
      // match. The status is left to `pageOf`.
      const [contractor, job] = [query.get('contractor'), query.get('job')];
      const found = tasks.all.filter(
        (task) => (!contractor || task.contractorId === contractor) && (!job || task.jobId === job),
      );
      // Sorted before it is cut, since `pageOf` only slices the order that it gets. Jobs and names
      // are looked up just for the rows of that page.
      return pageOf(newestFirst(found), query, (task) => {
        const { id, jobId, seq, status, payAmountCents, currency, startedAt, contractorId } = task;
        const about = { jobTitle: jobs.find(jobId)?.title ?? 'Job', contractorName: nameOf(contractorId) };
        const work = { id, jobId, seq, status, payAmountCents, currency, startedAt, contractorId };
        return { ...work, ...about, commentCount: task.comments.length };
      });
    }),
    'GET /sys-admin/contractors/tasks/:task': ofStaff(({ param }) => {
      const task = tasks.find(param('task'));
      if (!task) return nowhere();
      const contractor = contractors.find(task.contractorId);
      const qr = files.find(contractor?.payoutQrKey);
      return {
        ...taskAnswer(task, jobs.find(task.jobId) ?? undefined),
        contractorId: task.contractorId,
        contractorName: nameOf(task.contractorId),
        payoutInfo: contractor?.payoutInfo ?? NO_PAYOUT,
        payoutQr: qr && { key: qr.key, name: qr.name, contentType: qr.type },
        paymentReference: task.paymentReference,
      };
    }),
    'POST /sys-admin/contractors/tasks/bulk-paid': ofStaff(async ({ json }) => {
      const { taskIds, paymentReference } = await json();
      const reference = wholeText(paymentReference, 200);
      if (!reference) return noReference();
      const chosen = new Set(Array.isArray(taskIds) ? taskIds.map(String) : []);
      // Filtering the tasks, not the ids, drops unknown ids, and an id sent twice pays once. With
      // a (APPROVED), b (DONE) and an unknown x chosen, a is paid and the answer is `paid: 1,
      // skipped: ['b', 'x']`.
      const payable = tasks.all.filter(({ id, status }) => status === 'APPROVED' && chosen.has(id));
      pay(payable, reference);
      for (const { id } of payable) chosen.delete(id);
      return { paid: payable.length, skipped: [...chosen] };
    }),
    'POST /sys-admin/contractors/tasks/:task/comments': ofStaff(async ({ person, param, json }) => {
      const given = await json();
      // Looked up after the body has arrived: nothing waits between here and `change`, so no
      // comment added by another request is lost when the list is copied.
      const task = tasks.find(param('task'));
      if (!task) return nowhere();
      const attachments = readUploads(person, given.attachments ?? [], [], files);
      if (attachments instanceof Response) return attachments;
      const body = wholeText(given.body, 5000);
      if (!body && attachments.length === 0) return refusal(400, 'There is nothing in this comment.');
      const comment = {
        id: crypto.randomUUID(),
        by: 'staff' as const,
        body,
        attachments,
        createdAt: new Date().toISOString(),
      };
      // The contractor's file route answers only to those who may read a file. Without sharing,
      // the comment would name attachments that they can't open.
      for (const { key } of attachments) files.share(key, { id: task.contractorId });
      tasks.change(task, { comments: [...task.comments, comment] });
    }),
    'POST /sys-admin/contractors/tasks/:task/:action': ofStaff(async ({ param, json }) => {
      const reference = wholeText((await json()).paymentReference, 200);
      const task = tasks.find(param('task'));
      // `hasOwn` keeps inherited names such as `constructor` from passing as an action.
      const action = Object.hasOwn(ACTIONS, param('action')) ? ACTIONS[param('action')] : null;
      if (!task || !action) return nowhere();
      if (!action.from.includes(task.status))
        return refusal(409, 'The task is no longer what it was: look at it again.');
      if (action.to === 'PAID') {
        if (!reference) return noReference();
        return pay([task], reference);
      }
      // Contractors who aren't ACTIVE are refused in their own routes, so the task would stay
      // WORKING and could not reach DONE, from which approval starts.
      if (action.to === 'WORKING' && contractors.find(task.contractorId)?.status !== 'ACTIVE')
        return refusal(409, 'They no longer work here and can’t change it, so it would never be paid.');
      tasks.change(task, { status: action.to });
      if (action.to === 'WORKING')
        tell(task.contractorId, 'Something is left to do for one of your tasks.', '/contractor/tasks');
    }),
  };

  // Callers make sure that the tasks are APPROVED and the reference isn't empty. All tasks are
  // changed in one call, and each contractor is told once: three tasks of two people make two
  // messages.
  function pay(payable: readonly KeptTask[], paymentReference: string): void {
    if (payable.length === 0) return;
    tasks.change(payable, { status: 'PAID', paymentReference });
    for (const contractorId of new Set(payable.map((task) => task.contractorId)))
      tell(contractorId, 'You were paid for your work.', '/contractor/tasks');
  }
}

/** The work of one contractor upon one job stays together, in its own order. */
function newestFirst(tasks: readonly KeptTask[]): KeptTask[] {
  // Groups stand in the order of their first task, and only the groups are reversed. From A1, B1,
  // A2 come the groups A1 A2 and B1, and then the list B1, A1, A2.
  const handedOut = Map.groupBy(tasks, ({ jobId, contractorId }) => `${jobId} ${contractorId}`);
  return [...handedOut.values()].reverse().flat();
}

function nowhere(): Response {
  return refusal(404, 'There is no such task');
}

function noReference(): Response {
  return refusal(400, 'A payment needs a reference.');
}
