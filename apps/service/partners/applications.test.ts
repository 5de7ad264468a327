/*
 * Checks the rules that the partner programmes share, mostly by calling the functions directly and
 * without any routes. Signatures and decisions are plain input and outcome, so they run from
 * tables, where a number stands for the status of a refusal. Terms, kept lists and the forgetting
 * of a person need files, so those tests work in a temporary folder that they remove at the end.
 * There, a restart is played by opening the same file again.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ApplicationStatus } from '#shared/service/partners/applications.ts';
import type { TaskComment } from '#shared/service/partners/contractors.ts';
import { KeptList } from '../serving/kept-list.ts';
import { ContractorRecords, type KeptTask } from './contractors/contractor-records.ts';
import { pageOf } from './list-pages.ts';
import { decided, readSigned } from './sent-application.ts';
import { readTerms, termsVersions } from './terms.ts';

/**
 * Everything that a signature needs and no image, which is optional. The spaces around the name
 * show that it is trimmed.
 */
const SIGNED = { agreedToTerms: true, declarationAgreed: true, signatureName: ' Dana Novak ' };
/**
 * With latin1 each character becomes one byte. As UTF-8 the first character of the PNG signature
 * would become two, and the image would no longer be recognised.
 */
const imageOf = (start: string) => `data:image/png;base64,${Buffer.from(start, 'latin1').toString('base64')}`;
const PNG = '\x89PNG\r\n\x1a\n';

// The third case on are refusals: a blank name, a text where true is needed, something other than
// a PNG behind the PNG label, a link in place of the data, and an image of 204,800 bytes, which is
// too large.
test.each<[object, string | number]>([
  [SIGNED, 'Dana Novak'],
  [{ ...SIGNED, signatureImage: imageOf(PNG) }, 'Dana Novak'],
  [{ ...SIGNED, signatureName: ' ' }, 400],
  [{ ...SIGNED, agreedToTerms: 'yes' }, 400],
  [{ ...SIGNED, signatureImage: imageOf('<svg>') }, 400],
  [{ ...SIGNED, signatureImage: 'https://elsewhere.test/a.png' }, 400],
  [{ ...SIGNED, signatureImage: imageOf(PNG.padEnd(200 * 1024)) }, 400],
])('case %#: a signature counts, or is refused', (given, outcome) => {
  const signed = readSigned(given);
  expect(signed instanceof Response ? signed.status : signed.signatureName).toBe(outcome);
});

// Sending back needs a reason, and a declined application can't be approved any more. The last
// case is a name that each object inherits, which mustn't count as an action.
test.each<[ApplicationStatus, string, string, string | number]>([
  ['PENDING', 'approve', '', 'APPROVED'],
  ['CHANGES_REQUESTED', 'decline', '', 'DECLINED'],
  ['PENDING', 'request-changes', 'The card is blurred', 'CHANGES_REQUESTED'],
  ['PENDING', 'request-changes', '', 400],
  ['DECLINED', 'approve', '', 409],
  ['PENDING', 'constructor', '', 404],
])('%s: after "%s" for “%s” it is %s', (status, action, reason, outcome) => {
  // Both kinds of result have a status: a text in an outcome, a number in a Response.
  expect(decided(status, action, reason).status).toBe(outcome);
});

test('the terms in force are the newest whose day has come', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-terms-'));
  // The file name gives the version, and the comment at the top gives the day and the summary.
  const write = (version: number, day: string) =>
    writeFileSync(join(folder, `${version}.md`), `<!-- ${day}: News -->\n\n# Terms\n`);
  // Versions 9 and 10 are chosen because as text '10' comes before '9'. Only a comparison as
  // numbers finds the newest.
  write(9, '2026-01-01');
  write(10, '2026-03-01');
  write(11, '2027-01-01');
  const current = (day: string) => termsVersions(readTerms(folder), day).find(({ isCurrent }) => isCurrent);
  const news = { summary: 'News', isCurrent: true };
  // One day before version 10 begins, 9 is still in force. On the day itself 10 takes over, while
  // 11 lies in the future for both.
  expect(current('2026-02-28')).toEqual({ version: 9, effectiveDate: '2026-01-01', ...news });
  expect(current('2026-03-01')?.version).toBe(10);
  rmSync(folder, { recursive: true });
});

test('records outlive a restart, samples don’t come back, and a list has a hundred on a page', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-kept-'));
  // Each call is a new list on the same file, and offers the sample again. The second call must
  // find the empty list that was saved, and not fill it up.
  const open = () => new KeptList(join(folder, 'tasks.json'), [{ id: 'sample', status: 'OPEN' }]);
  open().removeWhere(({ id }) => id === 'sample');
  expect(open().all).toEqual([]);
  // The even ids are open and the odd ones paid, 125 of each.
  const tasks = Array.from({ length: 250 }, (_, at) => ({ id: `${at}`, status: at % 2 ? 'PAID' : 'OPEN' }));
  open().add(...tasks);
  const page = (query: string) => pageOf(open().all, new URLSearchParams(query), ({ id }) => id);
  // Two full pages take 200 of the 250, which leaves 50.
  expect(page('page=3').items).toHaveLength(50);
  // The filter comes before the paging: after the first hundred paid tasks, ids 1 to 199, the
  // second page begins with 201 and has 25. A page below the first gives the first.
  expect(page('status=PAID&page=2')).toMatchObject({ total: 125, items: { length: 25, 0: '201' } });
  expect(page('page=-1').items[0]).toBe('0');
  rmSync(folder, { recursive: true });
});

test('of a deleted account nothing is left but what was paid', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-kept-'));
  const comment: TaskComment = { id: 'c', by: 'contractor', body: 'Hi', attachments: [], createdAt: '' };
  // Two states for two people make four tasks, so the test sees both what goes and what stays for
  // each of them.
  const tasks = (['PAID', 'APPROVED'] as const).flatMap((status) =>
    ['ben', 'dana'].map((contractorId): KeptTask => {
      const pay = { payAmountCents: 1999, currency: 'USD', paymentReference: null };
      const work = { resultUrls: ['https://ben.test/'], postUrls: [], resultUploads: [], comments: [comment] };
      const job = { jobId: 'j', seq: 1, startedAt: null, jobCompletionDays: null, goal: '' };
      return { id: `${contractorId}-${status}`, contractorId, status, ...pay, ...work, ...job };
    }),
  );
  const records = new ContractorRecords(folder, { applications: [], contractors: [], jobs: [], tasks });
  // The unpaid task of the deleted person goes. The paid one stays with its amount but loses its
  // comments, and the other person's two tasks keep theirs.
  records.forget({ id: 'ben', displayName: 'Ben', email: null });
  const left = records.tasks.all.map(({ id, payAmountCents, comments }) => [
    id,
    payAmountCents,
    comments.length,
  ]);
  expect(left).toEqual([
    ['ben-PAID', 1999, 0],
    ['dana-PAID', 1999, 1],
    ['dana-APPROVED', 1999, 1],
  ]);
  rmSync(folder, { recursive: true });
});
