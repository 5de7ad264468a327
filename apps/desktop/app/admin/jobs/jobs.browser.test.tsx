// Staff read how grading goes, stop a job of it after a question, and open the runs of scheduled jobs.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { GradingRun, JobRun, ScheduledJob } from '#shared/service/admin/jobs.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { SysAdminGrading } from './grading.tsx';
import { RunRow } from './grading-runs.tsx';
import { agreementText, fmtGradingTime, hadShortPanel, panelSizesText } from './grading-words.ts';
import { JobCard, outcomeOf } from './scheduled.tsx';

/**
 * The status is PARTIAL and finishedAt is null, yet durationSeconds is 90: the row is expected to
 * say "in flight" all the same. The panel sizes are written out of order here, while the text must
 * run from the smallest to the largest.
 */
const RUN: GradingRun = {
  gradingRunId: 'r1',
  status: 'PARTIAL',
  quiz: 'Tides',
  finishedAt: null,
  durationSeconds: 90,
  answers: 13,
  panelVerdicts: 10,
  needReview: 3,
  panelSizes: { 10: 1, 3: 10, 2: 3 },
  avgPanelAgreement: 0.666,
  vendors: [],
};

// The returned function runs after each test. It unmounts first, so that a list still polling
// never meets the real fetch once the stub is gone.
beforeEach(() => () => {
  cleanup();
  vi.unstubAllGlobals();
});

// The pairs sit on both sides of each change of unit: 59 and 60, 3599 and 3600. From an hour on,
// seconds are dropped: 7322 is 2 hours, 2 minutes and 2 seconds, and reads "2h 2m".
test.each([
  [undefined, '—'],
  [59, '59s'],
  [60, '1m 0s'],
  [3599, '59m 59s'],
  [3600, '1h 0m'],
  [7322, '2h 2m'],
])('%s seconds are %s', (seconds, text) => {
  expect(fmtGradingTime(seconds)).toBe(text);
});

test('a panel is short that had some of its seats', async () => {
  expect(panelSizesText(RUN.panelSizes)).toBe('2×3  3×10  10×1');
  // Against 3 configured seats, the three panels of 2 are short. Against 2 nothing is, as no panel
  // here had a single seat.
  expect([3, 2].map((size) => hadShortPanel(RUN.panelSizes, size))).toEqual([true, false]);
  // Panels of size 0 don't count as short: none of their seats were there at all.
  expect(hadShortPanel({ 0: 4, 3: 1 }, 3)).toBe(false);
  // An agreement of 0 is a figure and must read "0%"; only a missing one is a dash.
  expect([0.666, 0, null].map(agreementText)).toEqual(['67%', '0%', '—']);
  const { container } = await render(
    <table>
      <tbody>
        <RunRow run={RUN} configuredSize={3} />
      </tbody>
    </table>,
  );
  const cells = [...container.querySelectorAll('td')].map(({ textContent }) => textContent);
  // The first three cells are left out of the comparison. From the fourth on, the row must agree
  // with what the helpers gave above, such as "67%" for 0.666.
  expect(cells.slice(3)).toEqual(['in flight', '13', '10', '2×3  3×10  10×1', '67%', '3', '—', '—']);
});

// Each pair is an answer to the cancel request and the notice it must lead to. The answers are
// functions because a Response body can be read only once. One job cancelled and 2 siblings make
// "Stopped 3 job(s)."
test.each([
  [() => Response.json({ found: false }), 'That job no longer exists.'],
  [
    () => Response.json({ found: true, cancelled: 0, priorStatus: 'COMPLETED' }),
    'Already COMPLETED — nothing to stop.',
  ],
  [() => Response.json({ found: true, cancelled: 1, siblingsCancelled: 2 }), 'Stopped 3 job(s).'],
  [() => new Response(null, { status: 500 }), 'Could not stop that job.'],
])('%s: %s', async (answer, words) => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit) => {
    // Everything up to "/sys-admin/" is cut off, which leaves short entries such as "GET grading".
    const request = `${method} ${address.replace(/^.*\/sys-admin\//, '')}`;
    // The list asks again every few seconds.
    if (asked.at(-1) !== request) asked.push(request);
    // Only the cancel request gets the answer under test; every other request falls through to the
    // list below.
    if (method === 'POST') return answer();
    // Once a POST has been seen, the list reports the job as cancelled, whatever the answer was.
    // That is why the stop button must vanish in all four cases, even after a 500.
    const status = asked.some((one) => one.startsWith('POST')) ? 'CANCELLED' : 'QUEUED';
    // The slash in the id is deliberate: it must arrive as "a%2F1", or it would split the path of
    // the request.
    const job = { id: 'a/1', status, quiz: 'Tides', answer: 1, seat: 2, vendor: 'openai' };
    return Response.json({ panel: { configuredSize: 3 }, runs: [RUN], jobs: [job] });
  });
  await render(
    <>
      <SysAdminGrading />
      <NoticeHost />
    </>,
  );
  const stop = page.getByRole('button', { name: 'Stop answer 1, seat 2' });
  await stop.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // Declining in the dialog must send nothing, so the log still holds just the reading of the
  // list.
  expect(asked).toEqual(['GET grading']);
  await stop.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Stop job' }).click();
  await expect.element(page.getByText(words, { exact: true })).toBeVisible();
  await expect.element(stop).not.toBeInTheDocument();
  // The last entry shows that the list is read again after the POST, also when that failed.
  // Repeats in a row were never logged, so the number of polls doesn't matter.
  expect(asked).toEqual(['GET grading', 'POST grading/jobs/a%2F1/cancel', 'GET grading']);
  // The button that was pressed is gone, so the focus has to end on the list instead of the body.
  // It is polled because the focus may move later than the redraw.
  await expect.poll(() => document.activeElement?.className).toBe('saj-jobs');
});

/**
 * Fields in `more` come last and win over the defaults. Without an `ok` there, the run has none,
 * which is not the same as a failed one.
 */
const run = (id: number, more: Partial<JobRun>): JobRun => {
  return { runId: `r${id}`, startedAt: '2026-12-01T10:00:00Z', trigger: 'schedule', durationMs: 1000, ...more };
};

test('one run of a job is open at a time, and shows raw only what nothing else shows', async () => {
  // A run without `ok` gets a dash: only an explicit false is an error, and one without words
  // becomes "unknown".
  expect([{ ok: true }, {}, { ok: false }, { ok: false, error: 'No' }].map(outcomeOf)).toEqual([
    'ok',
    '—',
    'error: unknown',
    'error: No',
  ]);
  const pages = [{ path: 'ada/Plan', status: 'done' }];
  // Run 1 has nothing in its details but pages, so it must offer no raw JSON. Run 2 also has a
  // count, which no other part of the panel draws.
  const job: ScheduledJob = {
    id: 'j',
    name: 'Look',
    schedule: 'Daily',
    state: 'ok',
    runs: [run(1, { details: { pages } }), run(2, { ok: true, details: { pages, count: 2 } })],
  };
  await render(<JobCard job={job} />);
  const [first, second] = [0, 1].map((row) => page.getByRole('button').nth(row));
  await first!.click();
  await expect.element(page.getByText('ada/Plan')).toBeVisible();
  await expect.element(page.getByText('Raw details JSON')).not.toBeInTheDocument();
  await second!.click();
  // Opening the second row has closed the first, though nobody pressed that one again.
  expect([first, second].map((row) => row!.element().getAttribute('aria-expanded'))).toEqual(['false', 'true']);
  await page.getByText('Raw details JSON').click();
  const raw = page.getByRole('region', { name: 'Raw details JSON' });
  // The pages are missing from the raw text because they already stand in their own list.
  expect(raw.element().textContent).toBe('{\n  "count": 2\n}');
  // The click on the summary took the focus away from the row, so it is put back before Enter
  // closes the run.
  second!.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('ada/Plan')).not.toBeInTheDocument();
});
