/*
 * Renders the charts and the whole sheet in a browser and reads the text that comes out. The
 * sheet's test replaces `fetch`, which answers both for the figures and for the export, and lets
 * one download fail before the next succeeds. What was asked is noted on the way, to compare at
 * the end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { GenMetrics } from '#shared/service/admin/analytics/gen-metrics.ts';
import '../../../core/kit/look.css';
import { Dist, TimeSeries } from './charts.tsx';
import { SysAdminGenMetrics } from './gen-metrics.tsx';

afterEach(async () => {
  // Unmounts before the real `fetch` is back, so no mounted sheet can call it. The query goes too,
  // since the sheet takes its hours from the address and would hand them on to the next test.
  await cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', location.pathname);
});

test('parts of a distribution have their share, small ones with a decimal', async () => {
  // 40 in all: 33 are 82.5%, rounded to 83%; 4 are 10%; 3 are 7.5% and keep their decimal.
  const rows = [
    { label: 'Decks', count: 33, sub: 2 },
    { label: 'Pages', count: 4 },
    { label: 'Forms', count: 3 },
  ];
  const { rerender } = await render(<Dist rows={rows} />);
  // A function, as the rows must be read afresh after the rerender.
  const texts = () =>
    page
      .getByRole('listitem')
      .all()
      .map((row) => row.element().textContent);
  expect(texts()).toEqual([
    // The one under the pointer says more.
    expect.stringContaining('Decks2/33, ready 2, of total 83%'),
    expect.stringContaining('Pages4, of total 10%'),
    expect.stringContaining('Forms3, of total 7.5%'),
  ]);
  await rerender(<Dist rows={[{ label: 'Decks', count: 0 }]} />);
  expect(texts()).toEqual([expect.not.stringContaining('of total')]);
});

test.each([
  [24, /1 hourly buckets · max p95 1 ms$/],
  [25, /1 daily buckets · /],
])('%i hours', async (hours, text) => {
  const series = [{ bucket: '2026-03-01T00:00:00Z', count: 0, totalP50: 0, totalP95: 0 }];
  const { container } = await render(<TimeSeries series={series} hours={hours} />);
  expect(container.textContent).toMatch(text);
});

test('a refused download says so, and the figures stay; a step that nobody measured has its card', async () => {
  // Only `total` is measured, so the other steps must show "avg — · n=0". The empty lists bring up
  // the hint.
  const metrics: GenMetrics = {
    hours: 168,
    window: { days: 7, since: '2026-03-01T00:00:00Z', until: '2026-03-07T12:00:00Z' },
    steps: { total: { p50: 4000, p95: 9000, p99: 9000, avg: 4500, count: 12 } },
    series: [],
    scatter: [],
    distributions: { kind: [], door: [], contentType: [], end: [] },
  };
  // The stub reads this variable at each call, so assigning it later changes the next answer.
  let download = new Response('', { status: 403 });
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.replace(/^.*\/gen-metrics/, ''));
    return address.includes('/export') ? download : Response.json(metrics);
  });
  // Has to come before the render, which reads the hours from the query.
  history.replaceState(null, '', '?hours=168');
  await render(<SysAdminGenMetrics />);
  const csv = page.getByRole('button', { name: 'Download CSV' });
  await csv.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('export → 403');
  expect(document.body.textContent).toContain('half of 12 generations were ready within 4.0 s');
  expect(document.body.textContent).toContain('avg — · n=0');
  expect(document.body.textContent).toContain('No data in window.');

  download = new Response('a,b');
  const names: string[] = [];
  // Keeps the browser from really saving a file and notes its name. It is a `function` because
  // `this` must be the anchor.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    names.push(this.download);
  });
  await csv.click();
  await expect.poll(() => names).toEqual(['gen-metrics-168h.csv']);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // One read of the figures and two exports: the refused one did not have them fetched again.
  expect(asked).toEqual(['?hours=168', '/export?hours=168&format=csv', '/export?hours=168&format=csv']);
});
