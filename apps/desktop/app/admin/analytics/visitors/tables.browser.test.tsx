/*
 * Renders RowLimiter in a real table and counts its rows on both sides of the cap, as the button
 * sits in a row of its own.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { RowLimiter } from './tables.tsx';

afterEach(cleanup);

const Rows = ({ count }: { count: number }) => (
  <table>
    <tbody>
      <RowLimiter rows={Array.from({ length: count }, (_, index) => index)} cap={10} columns={1}>
        {(row) => (
          <tr key={row}>
            <td>{row}</td>
          </tr>
        )}
      </RowLimiter>
    </tbody>
  </table>
);

test('a list that is longer than its cap shows the rest when asked to', async () => {
  const { rerender } = await render(<Rows count={10} />);
  // Exactly at the cap there is no button, so the 10 rows are all data.
  expect(page.getByRole('row').elements()).toHaveLength(10);
  await rerender(<Rows count={11} />);
  await page.getByRole('button', { name: '▾ Show all 11' }).click();
  await expect.element(page.getByRole('button', { name: '▴ Show less' })).toBeVisible();
  // 11 rows of data and the one with the button.
  expect(page.getByRole('row').elements()).toHaveLength(12);
});
