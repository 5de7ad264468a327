import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { useSteadyRows } from './steady-rows.ts';

afterEach(cleanup);

function List({ now }: { now: readonly string[] }): ReactNode {
  const { rows, isThere, whileWithin } = useSteadyRows(now, (row) => row[0]!);
  return (
    <>
      <ul {...whileWithin}>
        {rows.map((row) => (
          <li key={row[0]}>
            <button type="button">{isThere(row) ? row : `${row}, gone`}</button>
          </li>
        ))}
      </ul>
      <button type="button">Elsewhere</button>
    </>
  );
}

test.each([
  ['pointer', (button: ReturnType<typeof page.getByRole>) => button.hover()],
  ['keyboard', (button: ReturnType<typeof page.getByRole>) => (button.element() as HTMLElement).focus()],
])('no row moves under the %s, but each is as it is now', async (_, goTo) => {
  const shown = () => [...document.querySelectorAll('li')].map(({ textContent }) => textContent);
  const { rerender } = await render(<List now={['b open', 'c open']} />);
  await goTo(page.getByRole('button', { name: 'Elsewhere' }));
  await rerender(<List now={['a open', 'b open', 'c open']} />);
  expect(shown()).toEqual(['a open', 'b open', 'c open']);
  await goTo(page.getByRole('button', { name: 'b open' }));
  await rerender(<List now={['x open', 'a open', 'b done']} />);
  expect(shown()).toEqual(['a open', 'b done', 'c open, gone', 'x open']);
  await goTo(page.getByRole('button', { name: 'Elsewhere' }));
  await expect.poll(shown).toEqual(['x open', 'a open', 'b done']);
});
