// The logic of the contractors' portal: its addresses, its groups of tasks, their deadlines, and what an application lacks.
import { expect, test } from 'vitest';
import type { ContractorApplication, TaskStatus } from '#shared/service/partners/contractors.ts';
import { type ApplicationDraft, draftOf, requestOf } from './application/application-draft.ts';
import { missingEntries } from './application/missing-entries.ts';
import { parseRoute, routeToUrl } from './contractor-route.ts';
import { groupByJob } from './tasks/group-by-job.ts';
import { deadlineOf } from './tasks/job-deadline.tsx';

// Each row has an address, its route, and the address that it is rewritten to, or null where it
// stays. A broken escape such as "%zz" loses the id, so the list opens, while "a%2Fb" is read as
// "a/b" and written back the same way.
test.each([
  ['/contractor', { kind: 'board' }, null],
  ['/contractor/jobs/', { kind: 'jobs' }, '/contractor/jobs'],
  ['/contractor/jobs/a%20b', { kind: 'job', jobId: 'a b' }, null],
  ['/contractor/jobs/%E0%A4%A', { kind: 'jobs' }, '/contractor/jobs'],
  ['/contractor/apply?jobId=a%2Fb', { kind: 'apply', jobId: 'a/b' }, null],
  ['/contractor/apply', { kind: 'apply', jobId: null }, null],
  ['/contractor/tasks', { kind: 'tasks', taskId: null }, null],
  ['/contractor/tasks/%zz', { kind: 'tasks', taskId: null }, '/contractor/tasks'],
  ['/contractor/tasks/7//', { kind: 'tasks', taskId: '7' }, '/contractor/tasks/7'],
  ['/contractor?view=tasks', { kind: 'tasks', taskId: null }, '/contractor/tasks'],
  ['/contractor/other?view=profile', { kind: 'profile' }, '/contractor/profile'],
  ['/contractor/other', { kind: 'board' }, '/contractor'],
])('%s', (address, route, rewritten) => {
  // The host is there because URL needs one. Path and query are handed over apart, as the page
  // does it.
  const { pathname, search } = new URL(address, 'https://a.test');
  expect(parseRoute(pathname, search)).toEqual(route);
  expect(routeToUrl(parseRoute(pathname, search))).toBe(rewritten ?? address);
});

test('tasks are grouped by job, in their order, and what is done comes last', () => {
  // A task with just the fields that a group is made from. What a case leaves out tests the
  // defaults.
  const task = (jobId: string, status: TaskStatus, more: object = {}) => ({ jobId, status, ...more });
  const groups = groupByJob([
    task('done', 'PAID', { seq: 1, payAmountCents: 10, jobTitle: 'Done', currency: 'EUR' }),
    task('open', 'WORKING', { seq: 2, payAmountCents: 1999, startedAt: '2026-03-02T10:00:00Z' }),
    task('done', 'DONE', { seq: 2 }),
    task('open', 'APPROVED', { payAmountCents: 1, startedAt: '2026-03-01T10:00:00Z', jobCompletionDays: 14 }),
    task('open', 'OPEN', { seq: 3, startedAt: '' }),
  ]);
  // "done" comes first in the input but last here, as both its tasks are finished. Within "open"
  // the order is by number, and the task without one leads.
  expect(groups.map(({ jobId, items }) => [jobId, ...items.map(({ status }) => status)])).toEqual([
    ['open', 'APPROVED', 'WORKING', 'OPEN'],
    ['done', 'PAID', 'DONE'],
  ]);
  // Of three tasks one is approved, and 1999 + 1 + nothing makes 2000 cents. None of them names a
  // currency or a title, so the defaults are expected.
  const sums = { done: 1, total: 3, totalCents: 2000, currency: 'USD', jobTitle: 'Job' };
  // The start is the earliest that is given; the empty one is passed over.
  expect(groups[0]).toMatchObject({ ...sums, completionDays: 14, startedAt: '2026-03-01T10:00:00Z' });
  expect(groups[1]).toMatchObject({ totalCents: 10, currency: 'EUR', completionDays: null, startedAt: null });
});

const HOUR = 3_600_000;
// Time that is left is rounded up to days, so one millisecond past 48 hours makes 3. Time that is
// over is rounded down: 25 hours late is 1 day. Exactly 48 hours is still urgent, and so is the
// last moment itself.
test.each([
  [0, 0, 'urgent'],
  [-HOUR, 0, 'overdue'],
  [-25 * HOUR, 1, 'overdue'],
  [HOUR, 1, 'urgent'],
  [48 * HOUR, 2, 'urgent'],
  [48 * HOUR + 1, 3, 'calm'],
])('%i ms before the end of a job it is %i days, and %s', (left, days, state) => {
  const startedAt = '2026-03-01T10:00:00.000Z';
  // Counted back from the end of the 14 days, so a negative `left` lies after it.
  const now = Date.parse(startedAt) + 14 * 24 * HOUR - left;
  expect(deadlineOf(14, startedAt, now)).toEqual({ due: '2026-03-15T10:00:00.000Z', days, state });
});

const FILE = { key: 'k', name: 'card.png', preview: '' };
/**
 * An application that lacks nothing. Each case below overrides a part of it, so the keys that come
 * out are due to that part alone.
 */
const FULL: Partial<ApplicationDraft> = {
  occupation: 'Florist',
  contactEmail: 'a@b.test',
  phone: { country: 'US', number: '1' },
  country: 'US',
  address: 'Here',
  idDocument: FILE,
  portfolioUrls: ['https://a.test/'],
  typedUrl: 'b.test',
  payoutInfo: { accountName: '', accountEmail: '', accountPhone: '', note: 'Bank' },
  signatureName: 'A',
  agreedToTerms: true,
  declarationAgreed: true,
};
/**
 * The name is a space, to show that blanks don't count as an entry.
 */
const NO_PAYOUT = { accountName: ' ', accountEmail: '', accountPhone: '', note: '' };

// Each row has what is typed over the full application, what was sent before, and the missing keys
// in their order. Two profiles are needed, and the link still in the field counts as one: with
// "nothing" in its place just one is left, hence "social".
test.each<[string, Partial<ApplicationDraft>, { hasIdDocument: boolean; hasPayoutQr: boolean } | null, string]>(
  [
    ['nothing', {}, null, ''],
    [
      'the name of a business',
      { type: 'ORGANIZATION', orgName: ' ', occupation: '' },
      null,
      'orgName occupation',
    ],
    ['a second profile', { typedUrl: 'nothing' }, null, 'social'],
    ['a way to be paid', { payoutInfo: NO_PAYOUT }, null, 'payout'],
    ['nothing with a code', { payoutInfo: NO_PAYOUT, payoutQr: FILE }, null, ''],
    [
      'nothing of what was sent before',
      { payoutInfo: NO_PAYOUT, idDocument: null },
      { hasIdDocument: true, hasPayoutQr: true },
      '',
    ],
    [
      'papers and ticks',
      { idDocument: null, agreedToTerms: false, declarationAgreed: false },
      null,
      'idDoc terms declaration',
    ],
  ],
)('an application lacks %s', (_, typed, existing, keys) => {
  // The translation gives back its key, so no words are needed here.
  const missing = missingEntries(draftOf(null, null, { ...FULL, ...typed }), existing, (key) => key);
  expect(missing.map(({ key }) => key).join(' ')).toBe(keys);
});

test('an application that is sent again is filled, and names the one before', () => {
  const existing = {
    id: '1',
    jobId: 'choirs',
    status: 'CHANGES_REQUESTED',
    type: 'INDIVIDUAL',
    orgName: '',
    country: 'CZ',
    contactPhone: '+420 601 000 104',
  } as ContractorApplication;
  // The typed entries win over the earlier application: "602" replaces its number and gets the
  // country's "+420" in front. The job isn't typed, so it comes from the one before.
  const draft = draftOf(existing, null, { ...FULL, country: 'CZ', phone: { country: 'CZ', number: '602' } });
  expect(requestOf(draft, existing, null)).toMatchObject({
    applicationId: '1',
    jobId: 'choirs',
    contactPhone: '+420 602',
    portfolioUrls: ['https://a.test/', 'https://b.test/'],
  });
});
