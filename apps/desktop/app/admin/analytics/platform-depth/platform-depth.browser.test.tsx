/*
 * Checks in a browser what the panels show when answers come late, fail or lack parts. The first
 * test mounts a small probe around usePanel and answers a stubbed fetch by hand, in an order of
 * its own choosing. The other two render cards, bars and a table straight from hand-built payloads
 * and read the text. After each test the tree is unmounted and the stubs are taken away.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Flywheel } from '#shared/service/admin/analytics/platform-depth.ts';
import '../../../core/kit/look.css';
import { FlywheelCards } from './flywheel-cards.tsx';
import { RunsPerUserBars, RunsUsersTable } from './generators.tsx';
import { usePanel } from './use-panel.ts';

// Unmounting comes first, so that no probe still on the page can reach the real fetch.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * An error goes before data here, so the text of the output alone tells which state the hook is
 * in.
 */
function Panel() {
  const { data, error, refresh } = usePanel('gen-depth', 'days=30', (raw) => (raw as { runs: number }).runs);
  return (
    <>
      <output>{error ?? data ?? 'nothing'}</output>
      <button type="button" onClick={refresh}>
        Refresh
      </button>
    </>
  );
}

test('the answer to the newest question counts, and after a failure no old number stands there', async () => {
  // Resolvers in the order of asking: 0 is the mount's, 1 and 2 are the first two clicks', 3 is
  // the last click's. Number 0 is left unanswered.
  const asked: ((answer: Response) => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => asked.push(resolve)));
  await render(<Panel />);
  const refresh = page.getByRole('button');
  await refresh.click();
  await refresh.click();
  // Requests are answered by index below, so all three must have been made by now.
  await expect.poll(() => asked.length).toBe(3);
  asked[2]!(Response.json({ runs: 3 }));
  await expect.element(page.getByText('3', { exact: true })).toBeVisible();
  // A late answer to an older question: its 2 must not replace the 3.
  asked[1]!(Response.json({ runs: 2 }));
  // Asks a fourth time; the 3 has to stay while that answer is awaited.
  await refresh.click();
  await expect.element(page.getByText('3', { exact: true })).toBeVisible();
  asked[3]!(new Response('', { status: 503 }));
  await expect
    .poll(() => document.querySelector('output')!.textContent)
    .toMatch(/^GET \/sys-admin\/platform-depth\/gen-depth → 503 — this panel is blank/);
});

const stage = (key: string) => ({ key, label: key, count: 3, distinctUsers: 2, stepConversionPct: 60 });

test('rungs that are missing or unknown are said, and no rate is shown around them', async () => {
  // Both wordings of each note are called for: submitted and the rates are absent and named in
  // degraded, aggregates_read and the series are absent and not named.
  const answer = {
    stages: [stage('generated'), stage('published')],
    degraded: ['stages.submitted', 'rates'],
    rates: null,
    series: null,
    submissions: null,
    collection: null,
    unknownStageKeys: [] as string[],
  } as unknown as Flywheel & { unknownStageKeys: string[] };
  const { rerender } = await render(<FlywheelCards of={answer} />);
  const text = () => document.body.textContent!;
  expect(text()).toContain('it named stages.submitted in degraded) and refuses to report it as 0');
  expect(text()).toContain('the payload contains no aggregates_read rung and did not declare it degraded');
  expect(text()).toContain('The rates unavailable — the server named it in degraded');
  expect(text()).toContain('Activity by day is null but the server did NOT list it');
  expect(text()).toContain('↓ 60%');
  await rerender(<FlywheelCards of={{ ...answer, unknownStageKeys: ['shared', 'sold'] }} />);
  expect(text()).toContain('Unknown stage keys: shared, sold. The server');
  // The generated and published rungs are unchanged, so it is the unknown keys that take the arrow
  // away.
  expect(text()).not.toContain('↓');
});

test('what has nothing to be divided by has no rate', async () => {
  await render(
    <>
      <RunsPerUserBars
        buckets={[
          { bucket: 'many', users: 0, minRuns: 5, maxRuns: null },
          { bucket: 'some', users: 0, minRuns: 3, maxRuns: 4 },
        ]}
      />
      <RunsUsersTable heading="call" rows={[{ key: 'page.plan', runs: 4, distinctUsers: 0 }]} />
    </>,
  );
  const rows = page.getByRole('listitem').all();
  // A bucket without an upper end is written "5+". With 0 users in all buckets together there is
  // no share, hence the dash.
  expect(rows.map((row) => row.element().textContent)).toEqual([
    expect.stringMatching(/bucket 5\+, of the generators in this distribution —/),
    expect.stringMatching(/bucket 3–4, /),
  ]);
  // The cells' texts run together: the key, 4 runs, 0 people, and a dash for 4 divided by 0.
  expect(page.getByRole('row').last().element().textContent).toBe('page.plan40—');
});
