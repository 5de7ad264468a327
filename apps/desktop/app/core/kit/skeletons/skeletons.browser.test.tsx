/*
 * Checks in a real browser what the loading placeholders, the stored range, the meter and the
 * marked sentence leave in the document. Components are rendered for real and then read back by
 * role, class or inline style. The tests share one document and one local storage, so both are
 * cleared after each of them.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../look.css';
import { Meter } from '../figures/figures.tsx';
import { MarkedText, markSlot } from '../figures/marked-text.tsx';
import { RANGE_KEY, readRange } from './analytics-range.ts';
import { AnalyticsPageSkeleton, TableSheetSkeleton } from './analytics-skeletons.tsx';
import { FeedPageSkeleton } from './posts-skeletons.tsx';

afterEach(() => {
  cleanup();
  localStorage.removeItem(RANGE_KEY);
});

// Only a known range survives: 14 is stored like 30 but falls back to 90, as does a missing entry.
test.each([
  ['30', 30],
  ['14', 90],
  [null, 90],
])('a stored range of %s reads as %i days', (stored, days) => {
  // Null has to skip the write, since local storage would keep it as the text "null" and the key
  // would no longer be absent.
  if (stored) localStorage.setItem(RANGE_KEY, stored);
  expect(readRange()).toBe(days);
});

test('pages that load keep their titles readable and their blocks apart from assistive technology', async () => {
  const screen = await render(
    <>
      <AnalyticsPageSkeleton workspaceName="Harbour" />
      <FeedPageSkeleton />
      <TableSheetSkeleton rows={2} />
    </>,
  );
  await expect.element(screen.getByRole('heading', { name: 'Analytics' })).toBeVisible();
  expect(document.querySelectorAll('.ds-skeleton')).not.toHaveLength(0);
  expect(document.querySelector('.rc-sheet')?.getAttribute('aria-hidden')).toBe('true');
  expect(document.querySelectorAll('.rc-row')).toHaveLength(2);
});

test('a page that replaces its own placeholder does not enter again', async () => {
  const screen = await render(<AnalyticsPageSkeleton key="first" />);
  expect(document.querySelectorAll('.ds-enter')).not.toHaveLength(0);
  // Another key makes React discard the first skeleton and mount a new one, so the knowledge that
  // the page has already entered can't live in the component's own state.
  await screen.rerender(<AnalyticsPageSkeleton key="second" />);
  expect(document.querySelectorAll('.ds-enter')).toHaveLength(0);
});

test('a meter with a name tells its share in whole percent', async () => {
  const screen = await render(<Meter share={0.456} label="Read" />);
  await expect.element(screen.getByRole('meter', { name: 'Read' })).toHaveAttribute('aria-valuenow', '46');
});

test('a meter holds odd shares, and a sentence shows its figures', async () => {
  await render(
    <>
      {[0.001, 2, Number.NaN].map((share) => (
        <Meter key={share} share={share} />
      ))}
      <MarkedText text={`${markSlot('n')} pages`} values={{ n: '12' }} />
    </>,
  );
  const widths = [...document.querySelectorAll<HTMLElement>('.ds-meter > span')].map((bar) => bar.style.width);
  // In order: 0.001 would be 0.1% and is raised to 3%, 2 is capped at 100%, and NaN gives an empty
  // bar.
  expect(widths).toEqual(['3%', '100%', '0%']);
  expect(document.querySelector('.ds-em')?.textContent).toBe('12');
});
