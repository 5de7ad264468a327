import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { InsightAnswers } from '#shared/service/admin/analytics/insights.ts';
import { latestOf } from './headline.tsx';
import { SysAdminInsights } from './insights.tsx';
import { KpiTile } from './kpi-tile.tsx';

// The components are taken down before the real fetch returns, so that none of them can still call
// it.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

test('each card has its own insight: one that fails says so, and can be asked for again', async () => {
  const group = { users: 8, converted: 1, conversionPct: 12.5 };
  const conversion: InsightAnswers['conversion'] = {
    byActivation: { activated: group, notActivated: { users: 0, converted: 0, conversionPct: null } },
  };
  // Functions, not finished responses: a response's body can be read only once, and an entry can
  // be replaced while the test runs.
  const answers: Record<string, () => Response | Promise<Response>> = {
    headline: () => new Response('', { status: 500 }),
    conversion: () => Response.json(conversion),
    retention: () => Response.json({ growthAccounting: { weeks: [] } }),
  };
  // The last part of the path picks the answer. The table is read at each call, so the new
  // headline entry below is used by the next request.
  vi.stubGlobal('fetch', async (url: string) => answers[url.split('/').at(-1)!]!());
  await render(<SysAdminInsights />);
  await expect.element(page.getByText('1 / 8')).toBeVisible();
  await expect.element(page.getByText('Not enough weekly history')).toBeVisible();
  await expect.poll(() => document.querySelector('[role="alert"]')?.textContent).toContain("Couldn't load");

  // Held open, so that the card can be seen waiting before its answer comes.
  const late = Promise.withResolvers<Response>();
  answers.headline = () => late.promise;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Loading…')).toBeVisible();
  // A failure is hidden as soon as the insight is asked for again, not only once the new answer is
  // there.
  expect(page.getByRole('alert').elements()).toEqual([]);
  // 7 of 40 is the 17.5% looked for below.
  const trend = [{ week: '2026-03-02', eligible: 40, returned: 7 }];
  late.resolve(Response.json({ tiles: [{ key: 'paid', trend }] } satisfies InsightAnswers['headline']));
  await expect.element(page.getByText('17.5%')).toBeVisible();
});

test('a tile without a week that has a figure has no line', async () => {
  await render(<KpiTile title="Stayed" value="—" trend={[null, null]} trendLabels={['a', 'b']} />);
  expect(document.querySelector('svg')).toBeNull();
});

test('what is judged last stands there, with the week before it', () => {
  const week = (eligible: number, returned: number) => ({ week: '2026-03-02', eligible, returned });
  // The last week has nobody in it and is passed over. That leaves 10 of 50, or 20%, after 20 of
  // 40, or 50%; 20 is below 37.5, and 50 people are enough to judge by.
  expect(latestOf([week(40, 20), week(50, 10), week(0, 0)], 'stayed')).toEqual({
    value: '20.0%',
    sub: '10 of 50 stayed; 50.0% a week earlier',
    isFew: false,
    hasFallen: true,
  });
  // Eight people are below the least number of 30, and there is no earlier week to name.
  expect(latestOf([week(8, 1)], 'stayed')).toMatchObject({
    sub: '1 of 8 stayed',
    isFew: true,
    hasFallen: false,
  });
  expect(latestOf([week(0, 0)], 'stayed').value).toBe('—');
});
