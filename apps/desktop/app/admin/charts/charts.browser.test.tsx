/*
 * Runs the charts and the country pieces in a browser, because focus, hover, popovers and
 * positions are part of what they promise. Most steps act as a reader would, by key or pointer,
 * and then look at text or roles. Readouts are polled, as they open and close a moment after the
 * input.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { CountryBreakdown } from '../countries/breakdown.tsx';
import { OTHER_COLOUR } from '../countries/mix.ts';
import { CountryChip, CountryLegend, CountryPicker } from '../countries/mix-pieces.tsx';
import { BarTrend } from './bar-trend.tsx';
import { RankRows } from './track-rows.tsx';

afterEach(() => cleanup());

/**
 * Looks only for a popover that is open, so undefined means that none is, even if its element is
 * still in the page.
 */
const readout = () => document.querySelector('.sac-readout:popover-open')?.textContent;

test('a trend is read by keyboard and by pointer, within the window', async () => {
  // With `maxBars` at 3, Day 1 is cut off and Day 2 becomes the first bar.
  const points = [1, 2, 3, 40].map((value) => ({ label: `Day ${value}`, value }));
  await render(<BarTrend points={points} maxBars={3} valueLabel="saves" />);
  const chart = page.getByRole('slider', { name: 'saves' });
  // Focus starts at the newest bar.
  await userEvent.keyboard('{Tab}');
  await expect.poll(readout).toContain('Day 40');
  await userEvent.keyboard('{ArrowLeft}');
  await expect.poll(readout).toContain('3 saves');
  await expect.element(chart).toHaveAttribute('aria-valuetext', 'Day 3: 3 saves');
  // The arrow after Home has nowhere further to go, so the place stays at Day 2.
  await userEvent.keyboard('{Home}{ArrowLeft}');
  await expect.poll(readout).toContain('Day 2');
  await userEvent.keyboard('{Escape}');
  await expect.poll(readout).toBeUndefined();
  await chart.hover({ position: { x: 2, y: 60 } });
  await expect.poll(readout).toContain('Day 2');
  // The pointer is at the left edge, where a readout centred on its bar could stick out of the
  // window.
  expect(document.querySelector('.sac-readout')!.getBoundingClientRect().left).toBeGreaterThanOrEqual(0);
});

test('a row that was never measured has its words and no bar; what the limit leaves out is counted', async () => {
  const rows = [
    { label: 'Search', value: 8, secondary: 2, secondaryLabel: 'stayed' },
    { label: 'Ads', value: 0, valueText: 'not measured', details: [{ label: 'Since', value: 'May' }] },
    { label: 'Friends', value: 1 },
  ];
  await render(<RankRows rows={rows} limit={2} />);
  const [search, ads] = page.getByRole('listitem').elements() as [HTMLElement, HTMLElement];
  // "Search" has one bar for its value and one for `secondary`. "Ads" has a value of 0 with
  // `valueText`, and so gets its words and no bar.
  expect([search, ads].map((row) => row.querySelectorAll('.sac-track i').length)).toEqual([2, 0]);
  expect(ads.textContent).toContain('not measured');
  await expect.element(page.getByText('and 1 more')).toBeVisible();
  // Only "Ads" has the detail "Since", so finding it proves that the arrow moved from the first
  // row to the second.
  await userEvent.keyboard('{Tab}{ArrowDown}');
  await expect.poll(readout).toContain('Since');
});

test('the legend lumps countries without a colour and those that nobody knows', async () => {
  const totals = [
    { country: 'DE', count: 10 },
    { country: 'FR', count: 5 },
    { country: '?', count: 3 },
  ];
  // France gets the colour for others, which is what puts it into "Other countries"; the unknown
  // "?" has the same colour but keeps an entry of its own.
  const colourOf = (country: string) => (country === 'DE' ? 'teal' : OTHER_COLOUR);
  const { container } = await render(<CountryLegend totals={totals} colourOf={colourOf} />);
  // Shares are of all 18: 10 is 56%, 5 is 28% and 3 is 17%. Each is rounded by itself, so they add
  // up to 101.
  expect(container.textContent).toBe('🇩🇪 Germany 10 56%Other countries 5 28%Unknown 3 17%');
});

test('a country is picked by its chip alone, and only when it is known', async () => {
  // `around` stands for a parent that can be clicked as well; a click on the chip mustn't reach
  // it.
  const [pick, around] = [vi.fn(), vi.fn()];
  const chip = (country: string) => (
    <CountryChip country={country} count={1} of={2} colour="teal" onPick={pick} />
  );
  await render(
    <div onClick={around}>
      {chip('SE')}
      {chip('?')}
    </div>,
  );
  await expect.element(page.getByRole('button', { name: /Unknown/ })).toBeDisabled();
  await page.getByTitle('Show only Sweden').click();
  expect(pick.mock.calls).toEqual([['SE']]);
  expect(around).not.toHaveBeenCalled();
});

test('the choice of a country keeps one that has no count, and leaves out the unknown', async () => {
  const options = [
    { country: '?', count: 9 },
    { country: 'DE', count: 5 },
    { country: 'FR', count: 5, note: 'new' },
  ];
  await render(<CountryPicker value="SE" options={options} onChange={() => {}} />);
  const texts = page
    .getByRole('option')
    .elements()
    .map(({ textContent }) => textContent);
  // Sweden is chosen but has no count, so it stands without a number right after "All countries".
  // A note takes the place of the count, as with France, and "?" is missing although its count is
  // the highest.
  expect(texts).toEqual(['All countries', '🇸🇪 Sweden', '🇩🇪 Germany · 5', '🇫🇷 France · new']);
});

test('each country of a section can be picked once, by pointer and by keyboard', async () => {
  const onPick = vi.fn();
  await render(
    <CountryBreakdown
      rows={[
        { country: '?', made: 1 },
        { country: 'IT', made: 300 },
      ]}
      measure={({ made }) => made}
      unit="pages"
      unitOne="page"
      measureLabel="Made"
      columns={[{ label: 'Half', cell: ({ made }) => made / 2 }]}
      selected="IT"
      onPick={onPick}
      sub=""
    />,
  );
  const rows = page
    .getByRole('row')
    .elements()
    .map(({ textContent }) => textContent);
  // Italy comes first although it was given last. 300 of 301 rounds to 100%, while 1 of 301 is
  // written as "<1%" and not as 0%.
  expect(rows.slice(1)).toEqual(['🇮🇹 Italy300100%150', 'No country on record1<1%0.5']);
  await expect.element(page.getByRole('button', { pressed: true })).toHaveTextContent('🇮🇹 Italy');
  await page.getByText('No country on record').click();
  await userEvent.keyboard('{Enter}');
  // One call from the click and one from Enter, which works because the click left the focus
  // there. A third would mean that a single action was reported twice.
  expect(onPick.mock.calls).toEqual([['?'], ['?']]);
});
