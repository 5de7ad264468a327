// What becomes of applications, jobs and payments when staff decide about them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DuckDBInstance } from '@duckdb/node-api';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AssignmentResult, ContractorRow, JobDraft } from '#shared/service/partners/contractor-staff.ts';
import type { TaskStatus } from '#shared/service/partners/contractors.ts';
import type { ListPage } from '#shared/service/partners/staff-lists.ts';
import { People } from '../../../accounts/people.ts';
import { Outbox } from '../../../outbox/outbox.ts';
import type { Call, Route } from '../../../serving/area.ts';
import { partnerMail } from '../../partner-mail.ts';
import { StoredFiles } from '../../stored-files.ts';
import { ContractorRecords, type KeptApplication, type KeptJob } from '../contractor-records.ts';
import { contractorStaffRoutes } from './staff-routes.ts';

/**
 * Calls the staff routes directly, without a server, on records and files in a temporary folder. A
 * test puts jobs, applications or contractors into the records, sends requests through ask, and
 * then looks at the answer or status, the records, or the mails in outbox. The helpers and tests
 * share these variables, which beforeEach sets anew, so no test can build on what another has left
 * behind.
 */
let folder: string;
let records: ContractorRecords;
let files: StoredFiles;
let outbox: Outbox;
let people: People;
let routes: Record<string, Route>;

beforeEach(() => {
  // Records, files and people are all given this folder, so a new one for each test keeps their
  // data apart.
  folder = mkdtempSync(join(tmpdir(), 'lx-staff-'));
  records = new ContractorRecords(folder);
  files = new StoredFiles(folder);
  people = new People(join(folder, 'people.json'));
  outbox = new Outbox(() => {});
  routes = { ...contractorStaffRoutes(records, files, partnerMail({ people, outbox })) };
});
afterEach(() => rmSync(folder, { recursive: true }));

/** As Ada. Answers what the route says, or the status with which it refuses. */
async function ask<Answer = unknown>(
  route: string,
  body: object = {},
  params: Record<string, string> = {},
): Promise<Answer | number> {
  const [name, query] = route.split('?') as [string, string?];
  const call: Partial<Call> = {
    person: people.find('id', 'ada'),
    query: new URLSearchParams(query),
    param: (one) => params[one] ?? '',
    json: async () => ({ ...body }),
  };
  const [method, path] = name.split(' ');
  const said = (await routes[`${method} /sys-admin/contractors${path}`]!.answer(call as Call)) as Response;
  // A refusal becomes its bare number, and a success without content becomes undefined. So
  // toBeUndefined means that it was done, and the tables below can fall back with ?? from the
  // refusal to the new status.
  if (!said.ok) return said.status;
  return (said.status === 204 ? undefined : await said.json()) as Answer;
}

/**
 * Tests add a spread copy of this, so that a change to a kept job can't reach the next test.
 */
const JOB: KeptJob = {
  id: 'films',
  title: 'Short films',
  description: '',
  deliverableCount: 2,
  payPerTaskCents: 1999,
  currency: 'USD',
  maxContractors: 2,
  completionDays: 7,
  status: 'OPEN',
};
const CONTACT = { contactEmail: 'x@x.test', contactPhone: '', address: '', occupation: '', portfolioUrls: [] };
const PAYOUT = { accountName: 'X', accountEmail: '', accountPhone: '', note: '' };
/**
 * The id is made from the owner, and decide builds the same one again. A second application by one
 * person therefore needs an id of its own.
 */
const application = (owner: string): KeptApplication => ({
  id: `of-${owner}`,
  owner,
  status: 'PENDING',
  reason: null,
  createdAt: '2026-12-01T09:00:00.000Z',
  type: 'INDIVIDUAL',
  orgName: '',
  country: 'DE',
  ...CONTACT,
  payoutInfo: PAYOUT,
  agreedToTerms: true,
  declarationAgreed: true,
  signatureName: owner,
});
const hire = (...ids: string[]) =>
  records.contractors.add(
    ...ids.map((id) => ({ id, status: 'ACTIVE' as const, ...CONTACT, payoutInfo: PAYOUT })),
  );
const assign = (contractorIds: string[], job = 'films') =>
  ask<AssignmentResult>('POST /jobs/:job/assign-contractors', { contractorIds, goal: 'Go' }, { job });
const decide = (owner: string, action: string, reason = '') =>
  ask('POST /applications/:application/:action', { reason }, { application: `of-${owner}`, action });

test('nobody accepts what was sent anew since they looked at it', async () => {
  const kept = application('dana');
  records.applications.add(kept);
  const approve = (seen: string) =>
    ask('POST /applications/:application/:action', { seen }, { application: 'of-dana', action: 'approve' });
  // Read before the change, because change writes into kept itself. The first approval sends this
  // old time and is refused; the second reads kept.createdAt again, by then a day later, and
  // passes.
  const seen = kept.createdAt;
  records.applications.change(kept, { createdAt: '2026-12-02T09:00:00.000Z' });
  expect(await approve(seen)).toBe(409);
  expect(records.contractors.all).toEqual([]);
  expect(await approve(kept.createdAt)).toBeUndefined();
  expect(records.contractors.all).toMatchObject([{ id: 'dana' }]);
});

test('whoever is accepted becomes a contractor once, and keeps what they have changed since', async () => {
  records.applications.add(application('dana'));
  expect(await decide('dana', 'request-changes')).toBe(400);
  expect(await decide('dana', 'request-changes', 'x'.repeat(2001))).toBe(400);
  expect(await decide('dana', 'request-changes', 'The card is blurred')).toBeUndefined();
  expect(records.applications.find('of-dana')).toMatchObject({
    status: 'CHANGES_REQUESTED',
    reason: 'The card is blurred',
  });
  expect(await decide('dana', 'approve')).toBeUndefined();
  expect(await decide('dana', 'decline')).toBe(409);

  records.contractors.change(records.contractors.find('dana')!, { address: 'Moved' });
  // A second application by the same person, with another address. While dana is ACTIVE, its
  // approval leaves 'Moved' in place. After the revoke the same application, set back to PENDING,
  // overwrites the record with 'Old' and makes it ACTIVE. Either way there is one record.
  const next = { ...application('dana'), id: 'of-next', address: 'Old', jobId: 'films' };
  records.applications.add(next);
  await ask('POST /applications/:application/:action', {}, { application: 'of-next', action: 'approve' });
  expect(records.contractors.all.map(({ id, address }) => [id, address])).toEqual([['dana', 'Moved']]);

  await ask('POST /contractors/:contractor/revoke', {}, { contractor: 'dana' });
  records.applications.change(next, { status: 'PENDING' });
  await ask('POST /applications/:application/:action', {}, { application: 'of-next', action: 'approve' });
  expect(records.contractors.all).toMatchObject([{ id: 'dana', address: 'Old', status: 'ACTIVE' }]);
  // Neither the reason for a decision nor the person's name may get into a mail.
  expect(outbox.sent.map(({ text }) => text).join()).not.toMatch(/blurred|Dana/);

  // By mistake.
  for (const [action, status] of [
    ['revoke', 'REVOKED'],
    ['reinstate', 'ACTIVE'],
  ] as const) {
    await ask(`POST /contractors/:contractor/${action}`, {}, { contractor: 'dana' });
    expect(records.contractors.find('dana')?.status).toBe(status);
  }
});

test('nobody gets a job twice, and it has no more people than it is for', async () => {
  records.jobs.add({ ...JOB }, { ...JOB, id: 'posts', maxContractors: 9, deliverableCount: 1 });
  hire('ben', 'chiara', 'dana', 'emil');
  records.contractors.change(records.contractors.find('emil')!, { status: 'REVOKED' });
  // emil is revoked and the second ben falls out as a double, which leaves one person with the
  // job's 2 tasks.
  expect(await assign(['emil', 'ben', 'ben'])).toMatchObject({ totalTasks: 2, assigned: 1 });
  // ben has the job, chiara takes the second of its 2 places, and dana finds it full.
  expect(await assign(['ben', 'chiara', 'dana'])).toMatchObject({
    totalTasks: 2,
    assigned: 1,
    results: [
      { id: 'ben', error: expect.any(String) },
      { id: 'chiara' },
      { id: 'dana', error: expect.any(String) },
    ],
  });
  // Only 'posts' comes through, with its one task: ben has 'films' already, and 'nowhere' doesn't
  // exist. One that fails doesn't hold up the others.
  const body = { jobIds: ['films', 'posts', 'nowhere'], contractorId: 'ben', goal: '' };
  expect(await ask('POST /jobs/assign-many', body)).toMatchObject({ totalTasks: 1, assigned: 1 });
  expect(records.tasks.all.map(({ contractorId, jobId, seq }) => `${contractorId} ${jobId} ${seq}`)).toEqual([
    'ben films 1',
    'ben films 2',
    'chiara films 1',
    'chiara films 2',
    'ben posts 1',
  ]);
});

// 'constructor' is a name that plain objects inherit, so its row shows that an action must be one
// of those listed.
test.each([
  ['DRAFT', 'open', 'OPEN'],
  ['DRAFT', 'close', 409],
  ['OPEN', 'close', 'CLOSED'],
  ['CLOSED', 'open', 'OPEN'],
  ['OPEN', 'constructor', 404],
] as const)('a job that is %s: after "%s" it is %s', async (status, action, outcome) => {
  records.jobs.add({ ...JOB, status });
  const said = await ask('POST /jobs/:job/:action', {}, { job: 'films', action });
  expect(said ?? records.jobs.all[0]!.status).toBe(outcome);
});

test('a job that pays more later changes nothing that was agreed', async () => {
  records.jobs.add({ ...JOB });
  hire('ben');
  await assign(['ben']);
  const draft: Omit<JobDraft, 'status'> = { ...JOB, payPerTaskCents: 5000, completionDays: 1 };
  expect(await ask('PATCH /jobs/:job', draft, { job: 'films' })).toBeUndefined();
  expect(await ask('PATCH /jobs/:job', { ...draft, payPerTaskCents: 19.5 }, { job: 'films' })).toBe(400);
  expect(await ask('PATCH /jobs/:job', { ...draft, deliverableCount: 1e9 }, { job: 'films' })).toBe(400);
  // The job now pays 2 times 5000 cents, 10,000 in all, and the two refused edits have left no
  // trace. The tasks keep the 1999 cents and 7 days that were copied when ben got them.
  expect(await ask('GET /jobs')).toMatchObject({ items: [{ payTotalCents: 10_000, contractorIds: ['ben'] }] });
  const agreed = { payAmountCents: 1999, jobCompletionDays: 7 };
  expect(records.tasks.all).toMatchObject([agreed, agreed]);
});

test('only approved tasks are paid, and each contractor gets one mail, without a sum', async () => {
  records.jobs.add({ ...JOB, deliverableCount: 3 });
  hire('ben', 'chiara');
  await assign(['ben', 'chiara']);
  // Two contractors with 3 tasks each make 6. The first, one of ben's, stays OPEN and the other
  // five are approved, so ben is paid for 2 below and chiara for 3.
  const [open, ...approved] = records.tasks.all;
  records.tasks.change(approved, { status: 'APPROVED' });
  // Assigning has sent mails of its own, which would spoil the count below.
  outbox.sent.length = 0;
  const taskIds = [...records.tasks.all.map(({ id }) => id), 'nowhere'];
  expect(await ask('POST /tasks/bulk-paid', { taskIds, paymentReference: ' ' })).toBe(400);
  expect(await ask('POST /tasks/bulk-paid', { taskIds, paymentReference: 'B-7' })).toEqual({
    paid: 5,
    skipped: [open!.id, 'nowhere'],
  });
  expect(outbox.sent.map(({ to }) => to).sort()).toEqual(['ben@lumivex.test', 'chiara@lumivex.test']);
  expect(outbox.sent.map(({ text }) => text).join()).not.toMatch(/\d|B-7/);
  expect(await ask('POST /tasks/bulk-paid', { taskIds, paymentReference: 'B-8' })).toMatchObject({ paid: 0 });
  const sums = { owed: [], paid: [{ cents: 3 * 1999, currency: 'USD' }] };
  expect(await ask('GET /contractors')).toMatchObject({
    items: [{ contactEmail: 'x@x.test', paid: [{ cents: 2 * 1999 }] }, sums],
  });
});

test('each sum is that of the kept tasks, in each currency', async () => {
  const statuses: TaskStatus[] = ['OPEN', 'WORKING', 'DONE', 'APPROVED', 'PAID'];
  hire('ben', 'chiara');
  records.jobs.add({ ...JOB, deliverableCount: 200 });
  await assign(['ben', 'chiara']);
  for (const [at, task] of records.tasks.all.entries()) {
    // 5 and 3 share no factor, so each status meets both currencies. The remainder scatters the
    // amounts between 0 and 10,006: the task at 1 gets 7919, the one at 2 gets 15,838 minus
    // 10,007, which is 5831.
    task.status = statuses[at % 5]!;
    task.currency = at % 3 ? 'USD' : 'EUR';
    task.payAmountCents = (at * 7919) % 10_007;
  }
  // The loop wrote to the tasks directly, past the records. An empty change alters no task but has
  // tasks.json written, which the query below reads.
  records.tasks.change([], {});
  // DuckDB adds up the stored file by itself, so the sums shown are held against a second
  // calculation.
  const database = await (await DuckDBInstance.create()).connect();
  const answer = await database.runAndReadAll(
    `select contractorId, status, currency, sum(payAmountCents)::int as cents
     from read_json('${join(folder, 'tasks.json')}') where status in ('APPROVED', 'PAID') group by all order by all`,
  );
  const { items } = (await ask('GET /contractors')) as ListPage<ContractorRow>;
  const shown = items.flatMap(({ id, owed, paid }) => [
    ...owed.map(({ currency, cents }) => [id, 'APPROVED', currency, cents]),
    ...paid.map(({ currency, cents }) => [id, 'PAID', currency, cents]),
  ]);
  expect(shown.map(String).sort()).toEqual(answer.getRows().map(String));
  // 2 contractors, 2 statuses and 2 currencies make 8 sums. The fixed number also keeps two empty
  // lists from passing as equal.
  expect(shown).toHaveLength(8);
});

test('what somebody has done who no longer works here stays payable', async () => {
  records.jobs.add({ ...JOB });
  hire('ben');
  await assign(['ben']);
  const task = records.tasks.all[0]!;
  records.tasks.change(task, { status: 'APPROVED' });
  records.contractors.change(records.contractors.find('ben')!, { status: 'REVOKED' });
  const act = (action: string) =>
    ask('POST /tasks/:task/:action', { paymentReference: 'B-7' }, { task: task.id, action });
  // The array is filled in order, so task.status is read after the refusal. Reopening would mean
  // new work for somebody who is revoked, while the payment below still goes through.
  expect([await act('reopen'), task.status]).toEqual([409, 'APPROVED']);
  await act('pay');
  expect(task.status).toBe('PAID');
});

// A number as the outcome is a refusal, and the task then keeps its status. Work can be reopened
// from DONE or APPROVED, but PAID takes neither a reopening nor a second payment.
test.each<[TaskStatus, string, TaskStatus | number]>([
  ['DONE', 'approve', 'APPROVED'],
  ['WORKING', 'approve', 409],
  ['DONE', 'reopen', 'WORKING'],
  ['APPROVED', 'reopen', 'WORKING'],
  ['PAID', 'reopen', 409],
  ['APPROVED', 'pay', 'PAID'],
  ['DONE', 'pay', 409],
  ['PAID', 'pay', 409],
  ['DONE', 'constructor', 404],
])('a task that is %s: after "%s" it is %s', async (status, action, outcome) => {
  records.jobs.add({ ...JOB });
  hire('ben');
  await assign(['ben']);
  const [task] = records.tasks.all;
  records.tasks.change(task!, { status });
  const said = await ask('POST /tasks/:task/:action', { paymentReference: 'B-7' }, { task: task!.id, action });
  expect(said ?? task!.status).toBe(outcome);
});

test('a comment brings its files to the contractor alone, and names none but the staff’s own', async () => {
  records.jobs.add({ ...JOB });
  hire('ben');
  await assign(['ben']);
  const [task] = records.tasks.all;
  const person = (id: string) => people.find('id', id)!;
  const own = await files.keep(person('ada'), 'a.png', 'image/png', new Uint8Array(1));
  const other = await files.keep(person('dana'), 'card.png', 'image/png', new Uint8Array(1));
  const comment = (body: string, ...attachments: object[]) =>
    ask('POST /tasks/:task/comments', { body, attachments }, { task: task!.id });
  expect(await comment(' ')).toBe(400);
  expect(await comment('Look', other)).toBe(400);
  // An attachment is enough without any words. The wrong kind and type sent along are dropped:
  // both come from the kept file, where image/png gives 'screenshot'.
  expect(await comment('', { ...own, kind: 'video', contentType: 'text/html' })).toBeUndefined();
  expect(task!.comments).toMatchObject([
    { by: 'staff', body: '', attachments: [{ key: own.key, kind: 'screenshot', contentType: 'image/png' }] },
  ]);
  // ada's file can now be read by ben, whose task it is, but not by dana, who has no part in it.
  const readers = ['ben', 'dana'].filter((id) => files.mayRead(person(id), files.find(own.key)!));
  expect(readers).toEqual(['ben']);
});
