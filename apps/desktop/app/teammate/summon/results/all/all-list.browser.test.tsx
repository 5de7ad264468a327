// "All photos from Rome": however many they are, each can be reached by key.
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { SummonPanel } from '../../panel/summon-panel.tsx';
import { scriptedMine } from '../../scripted/scripted-mine.ts';

const ROWS = Array.from(
  { length: 1000 },
  (_, at): FindRow => ({ ref: `r${at}`, name: `Rome ${at}.jpg`, kind: 'image' }),
);

test('a whole set is read as it comes into view, and its last file opens', async () => {
  // The panel itself gets 20 rows, fewer than the 1000 of the whole set, or the button for all of
  // them wouldn't appear.
  const scripted = scriptedMine(ROWS.slice(0, 20));
  const { mine, done } = scripted;
  const pages: number[] = [];
  scripted.more = { allOf: true };
  mine.all = async () => ({
    key: 'k',
    sure: ROWS.length,
    possible: 0,
    held: 0,
    bytes: 2e9,
    possibleBytes: 0,
    kinds: { image: ROWS.length },
    complete: true,
    ms: 1,
  });
  mine.allPage = async (_key, _which, from, limit) => {
    // Noting where each page starts lets the test prove which parts of the set were read.
    pages.push(from);
    return { rows: ROWS.slice(from, from + limit), total: ROWS.length };
  };
  // The fixed sizes limit how many rows fit, on which the count of options below depends.
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open onClose={() => done.push(['close'])} />
    </div>,
  );
  await userEvent.keyboard('rome');
  await page.getByTestId('summon-whole').click();
  const list = page.getByRole('listbox', { name: 'All 1000 photos · 2 GB' });
  await expect.element(list).toHaveFocus();
  await expect.element(page.getByRole('option', { name: /^Rome 3\.jpg/ })).toBeInTheDocument();
  await userEvent.keyboard('{End}');
  await expect
    .element(page.getByRole('option', { name: /^Rome 999\.jpg/ }))
    .toHaveAttribute('aria-selected', 'true');
  // Jumping to the end reads rows 900 to 999 and skips the eight pages between.
  expect(pages).toEqual([0, 900]);
  // Out of 1000 files, only those around the visible part are in the document.
  expect(page.getByRole('option').elements().length).toBeLessThan(40);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done.slice(-2)).toEqual([['view', 'r999'], ['close']]);
  // The line above opens nothing that isn't on the screen.
  await page.getByTestId('summon-input').click();
  // Enter in the input moves the focus back to the list instead of opening a file; the last line
  // confirms that a single view was asked for.
  await userEvent.keyboard('{Enter}');
  await expect.element(list).toHaveFocus();
  // Escape leaves the whole set but not the panel: the found files return, with the focus in the
  // input.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('listbox', { name: 'Found files' })).toBeInTheDocument();
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();
  expect(done.filter(([what]) => what === 'view')).toHaveLength(1);
});
