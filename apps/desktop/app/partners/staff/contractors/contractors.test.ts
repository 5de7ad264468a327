// What staff are asked and told, to the letter, and how they write amounts.
import { afterEach, expect, test } from 'vitest';
import type { JobRow } from '#shared/service/partners/contractor-staff.ts';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { messageOr } from '../list/staff-requests.ts';
import { confirmContractors, confirmJobs, tellContractors, tellJobs } from './jobs/assign-jobs.ts';
import { centsOf, fieldsOf, NEW_JOB, readJob } from './jobs/job-draft.ts';
import { confirmPayment, tellPaid } from './tasks/pay-tasks.ts';

/**
 * Questions and notices are read as pairs in the order the store holds them, so the expectations
 * below check the order as well as the wording.
 */
const asked = () => currentNotices().questions.map(({ title, body }) => [title, body]);
const told = () => currentNotices().toasts.map(({ message, kind }) => [kind, message]);
// The questions and notices outlast a test, so what is left over is answered or dismissed here.
// Without this, told(), which is compared with exactly one notice, would also find those of
// earlier cases.
afterEach(() => {
  for (const { answer } of currentNotices().questions) answer(null);
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

// A comma or a point may set off one or two decimals, so "19,9" is read as 19.9 and gives 1990.
// Three digits after it match nothing and give null.
test.each([
  ['19.99', 1999],
  ['19,9', 1990],
  ['0', 0],
  [' 20 ', 2000],
  ['1,000', null],
  ['1.000', null],
  ['-5', null],
  ['1e3', null],
  ['', null],
])('“%s” are %s cents', (typed, cents) => {
  expect(centsOf(typed)).toBe(cents);
});

test('a job is read back as it was, or names what is wrong', () => {
  // The status is taken off because readJob never gives one back. The cast below only satisfies
  // the type, as fieldsOf doesn't read it.
  const { status: _status, ...job } = { ...NEW_JOB, title: 'Films', payPerTaskCents: 1999 };
  expect(readJob(fieldsOf(job as typeof NEW_JOB))).toEqual(job);
  // The title is still empty and a job needs at least 1 task, so both are named. 0 days are
  // allowed, which is why completionDays is missing from the list.
  expect(readJob({ ...fieldsOf(NEW_JOB), deliverableCount: '0', completionDays: '0' })).toEqual([
    'title',
    'deliverableCount',
  ]);
});

/**
 * The total is set apart from payPerTaskCents, which stays 0 here: the questions are worded from
 * the total.
 */
const job = (deliverableCount: number, payTotalCents: number, currency = 'USD'): JobRow => ({
  ...NEW_JOB,
  id: 'j',
  title: 'Films',
  contractorIds: [],
  deliverableCount,
  payTotalCents,
  currency,
});

test('one of everything reads in the singular, and currencies aren’t added up', () => {
  // The answers aren't awaited, since nobody gives one before the cleanup. The questions pile up
  // and are compared together.
  void confirmJobs([job(1, 1000)]);
  void confirmJobs([job(2, 1000), job(1, 500, 'EUR')]);
  void confirmContractors(job(1, 1000), 1);
  // 3 tasks for each of 2 contractors make 6, and 5997 × 2 = 11994 cents reads $119.94.
  void confirmContractors(job(3, 5997), 2);
  void confirmPayment(' B-7 ', 1);
  void confirmPayment('B-7', 3);
  void confirmPayment('B-7');
  const offline = 'Payments happen offline. This records that';
  const reference = 'with reference "B-7".';
  expect(asked()).toEqual([
    ['Assign 1 task?', 'This creates 1 task across 1 job, worth $10.00 in total.'],
    ['Assign 3 tasks?', 'This creates 3 tasks across 2 jobs, worth $10.00 + 5.00 EUR in total.'],
    ['Assign "Films"?', 'This creates 1 task — 1 each for 1 contractor, worth $10.00 in total.'],
    ['Assign "Films"?', 'This creates 6 tasks — 3 each for 2 contractors, worth $119.94 in total.'],
    ['Mark 1 task paid?', `${offline} they were paid, ${reference} Each contractor gets one email.`],
    ['Mark 3 tasks paid?', `${offline} they were paid, ${reference} Each contractor gets one email.`],
    ['Mark this task paid?', `${offline} it was paid, ${reference}`],
  ]);
});

// Each case has to leave a single notice. A blank reference belongs here because it brings an
// error in place of a question.
test.each<[() => unknown, string, string]>([
  [() => confirmPayment('  '), 'error', 'Enter a payment reference first'],
  [() => tellPaid({ paid: 2, skipped: ['c'] }), 'error', 'Paid 2. Skipped 1 not in APPROVED.'],
  [() => tellPaid({ paid: 1, skipped: [] }), 'success', 'Paid 1 task.'],
  [() => tellJobs(resultOf(3, 2)), 'success', 'Created 3 tasks across 2 jobs.'],
  [() => tellJobs(resultOf(1, 1, 'Full', 'Gone')), 'error', 'Created 1 tasks. 2 job(s) failed: Full'],
  [() => tellContractors(resultOf(1, 1)), 'success', 'Created 1 task for 1 contractor.'],
  [() => tellContractors(resultOf(0, 0, 'Full')), 'error', 'Created 0 tasks. 1 failed: Full'],
])('case %#: staff are told “%s”: %s', (tell, kind, message) => {
  tell();
  expect(told()).toEqual([[kind, message]]);
});

test.each([
  [new ApiError(409, '', { message: 'It was paid' }), 'It was paid'],
  [new ApiError(500, 'The request failed (500).', { error: 'Broken' }), 'Failed'],
  [new TypeError('No line'), 'No line'],
])('case %#: a refusal says its message, or “Failed”', (failure, words) => {
  expect(messageOr('Failed')(failure)).toBe(words);
});

/**
 * The first result has no error, so a case with errors also shows that results without one aren't
 * counted.
 */
function resultOf(totalTasks: number, assigned: number, ...errors: string[]) {
  return { totalTasks, assigned, results: [{ id: 'a' }, ...errors.map((error) => ({ id: 'b', error }))] };
}
