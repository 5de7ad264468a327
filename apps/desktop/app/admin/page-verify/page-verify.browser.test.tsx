// Watching and stopping verifications, and reading the log of one.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { VerifyJob, VerifyLog } from '#shared/service/admin/page-verify.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { SysAdminPageVerify } from './page-verify.tsx';

const SUMMARY = { mode: 'repair', jobs: 3, withFindings: 1, written: 1, failed: 0, tokens: 900, costUsd: 0.2 };
/**
 * The id becomes the last digit of the seconds, so it must be a single digit for the date to be
 * valid, and a higher id is a newer job.
 */
const job = (id: string, more: object = {}): VerifyJob => ({
  id,
  status: 'COMPLETED',
  mode: 'repair',
  createdAt: `2026-12-01T00:00:0${id}.000Z`,
  pagePath: `ada/Page ${id}.html`,
  ...more,
});
/**
 * Newest first, and each has its part: 3 is the one that can be stopped, 2 has tokens without a
 * price, and 1 has a price without tokens.
 */
const JOBS = [
  job('3', { status: 'RUNNING' }),
  job('2', { result: { fix: { committed: true, tokens: { in: 800, out: 100 } } } }),
  job('1', { result: { fix: { proven: true, costUsd: 3 } } }),
];
/**
 * The call has no round and so falls into round 1, along with the attempt of the fix; the tried
 * step makes a round 2. As isFull is false, the summary "First" is drawn.
 */
const LOG: VerifyLog = {
  job: JOBS[1]!,
  findings: [],
  steps: [
    { seq: 1, type: 'pv-ai-call', meta: { callId: 'page.verify-repair' } },
    { seq: 2, type: 'pv-attempt', meta: { round: 2, summary: 'Second' } },
  ],
  isFull: false,
  fix: { attempts: [{ round: 1, candidate: 1, proven: true, resolved: 1, left: 0, summary: 'First' }] },
  capture: { pagePath: 'ada/Page 2.html' },
};

/**
 * Both are made anew before each test. The stub looks into answers at the moment of a request, so
 * a test can change a reply while the page is open.
 */
let asked: string[];
let answers: Record<string, () => Response>;

beforeEach(() => {
  asked = [];
  answers = {
    'GET page-verify/summary': () => Response.json(SUMMARY),
    'GET page-verify/jobs': () => Response.json({ jobs: JOBS }),
    'GET page-verify/jobs/2/log': () => Response.json(LOG),
  };
  // Address and query are cut down to a key: a GET of "/api/v1/sys-admin/page-verify/jobs?x=1" is
  // looked up as "GET page-verify/jobs". Whatever has no answer gets a 500, which the tests use as
  // their failure.
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    const name = `${method} ${address.replace(/^.*\/sys-admin\//, '').replace(/\?.*/, '')}`;
    // The trim takes off the space left by a missing body, so such a request is recorded exactly
    // as its key.
    asked.push(`${name} ${body ?? ''}`.trim());
    return answers[name]?.() ?? new Response('', { status: 500 });
  });
});
afterEach(() => {
  cleanup();
  // The page keeps the open job and the filter in the address; without this the next test would
  // start with the job of the last one.
  replaceAddress(location.pathname);
  vi.unstubAllGlobals();
});

/**
 * Reads are left out because the page repeats them on its own, so their number isn't fixed.
 */
const changes = () => asked.filter((one) => !one.startsWith('GET'));
const open = () =>
  render(
    <>
      <SysAdminPageVerify />
      <NoticeHost />
    </>,
  );
/**
 * Without exact, "Stop" would also match "Stop ada/Page 3.html", as names are otherwise matched by
 * part.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const row = (name: string) => page.getByRole('listitem').filter({ hasText: name });

test('a job is stopped only after a question; what fails leaves the list as it was', async () => {
  await open();
  await expect.element(row('Page 2')).toBeVisible();
  // textContent joins neighbouring elements without a space, which is why the dash of the cost
  // follows "(no commit)" directly.
  const said = (name: string) => row(name).element().textContent;
  expect(said('Page 2')).toMatch(/partly repaired, written.*n\/a.*800 in · 100 out.*no editor/);
  expect(said('Page 1')).toMatch(/\(no commit\)—/);
  await press('Stop ada/Page 3.html');
  await press('Cancel');
  expect(changes()).toEqual([]);
  await press('Stop ada/Page 3.html');
  await press('Stop');
  // No answer is set for the stop, so the stub replies 500 and the row has to stay.
  await expect.element(page.getByText('That wasn’t changed: HTTP 500')).toBeVisible();
  await expect.element(row('Page 3')).toBeVisible();
  expect(changes()).toEqual(['POST page-verify/jobs/3/stop']);
});

test('doing less asks first, doing more doesn’t', async () => {
  // From "shadow", "Off" is a step down and can be cancelled, while "Repair" is a step up and is
  // sent with no question between.
  answers['GET page-verify/summary'] = () => Response.json({ ...SUMMARY, mode: 'shadow' });
  answers['POST platform-flags/page-verify'] = () => Response.json({});
  await open();
  await press('Off');
  await press('Cancel');
  await press('Repair');
  // The whole list is compared, so this also proves that the cancelled "Off" sent nothing.
  await expect.poll(changes).toEqual(['POST platform-flags/page-verify {"mode":"repair"}']);
});

test('the texts of a step are asked for once, when it is opened', async () => {
  const body = 'GET page-verify/jobs/2/log/steps/1';
  // "Mend", an empty line and "this" make 3 lines, and 4 + 2 + 4 characters make the 10 expected
  // below.
  answers[body] = () => Response.json({ step: { ...LOG.steps[0], prompt: 'Mend\n\nthis', reply: '' } });
  await open();
  await page.getByText('ada/Page 2.html').click();
  const step = page.getByText('page.verify-repair');
  await step.click();
  await expect.element(page.getByText('3 lines · 10 chars')).toBeVisible();
  // These two presses close the step and open it again; the texts must then come from what was
  // already read.
  await step.click();
  await step.click();
  await expect.element(page.getByText('3 lines · 10 chars')).toBeVisible();
  expect(asked.filter((one) => one === body)).toHaveLength(1);
  await expect.element(page.getByText('1. First')).toBeVisible();
});

test('a page is looked through again only once everything is kept for it', async () => {
  await open();
  await page.getByText('ada/Page 2.html').click();
  const again = () => press('Keep everything and run again');
  await again();
  // The first try ends at the refused capture, so the list of changes at the end holds two
  // captures but one enqueue.
  await expect.element(page.getByText('Could not do that: capture HTTP 500')).toBeVisible();
  answers['POST agentic-test/capture'] = () => Response.json({});
  // An empty body can't be read as JSON, so the sentence has to end after "queued" without a job's
  // id.
  answers['POST page-verify/enqueue'] = () => new Response('');
  await again();
  await expect
    .element(page.getByText(/^Capture is on for this page for 24h, and a new verification is queued\. /))
    .toBeVisible();
  const capture = 'POST agentic-test/capture {"pagePath":"ada/Page 2.html","ttlSeconds":86400}';
  expect(changes()).toEqual([capture, capture, 'POST page-verify/enqueue {"fileKey":"ada/Page 2.html"}']);
});
