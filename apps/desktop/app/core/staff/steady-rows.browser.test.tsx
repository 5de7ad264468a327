/*
 * Renders a small list through `useSteadyRows` in a real browser and compares the texts of its
 * `li` elements, in order, after each rerender. Each test passes a new `now` as if colleagues had
 * changed the list, while pointer, focus or taps decide whether the old order holds. The button
 * outside the `ul` gives pointer and keyboard somewhere to leave to.
 */
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { useSteadyRows } from './steady-rows.ts';

afterEach(cleanup);

function List({ now }: { now: readonly string[] }): ReactNode {
  // The first letter is the id, so "b open" and "b done" are one row in two states.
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

const shown = () => [...document.querySelectorAll('li')].map(({ textContent }) => textContent);

test.each([
  ['pointer', (button: ReturnType<typeof page.getByRole>) => button.hover()],
  ['keyboard', (button: ReturnType<typeof page.getByRole>) => (button.element() as HTMLElement).focus()],
])('no row moves under the %s, but each is as it is now', async (_, goTo) => {
  const { rerender } = await render(<List now={['b open', 'c open']} />);
  await goTo(page.getByRole('button', { name: 'Elsewhere' }));
  await rerender(<List now={['a open', 'b open', 'c open']} />);
  expect(shown()).toEqual(['a open', 'b open', 'c open']);
  await goTo(page.getByRole('button', { name: 'b open' }));
  // Kept order is a, b, c: b takes its new text, c stays as last seen, and x goes to the end
  // although `now` has it first.
  await rerender(<List now={['x open', 'a open', 'b done']} />);
  expect(shown()).toEqual(['a open', 'b done', 'c open, gone', 'x open']);
  await goTo(page.getByRole('button', { name: 'Elsewhere' }));
  await expect.poll(shown).toEqual(['x open', 'a open', 'b done']);
});

test('whoever left the keyboard in the list and only looks on sees what is new in its place', async () => {
  // Faked before the focus, which starts the 15-second rest timer; 20 seconds then outlast it
  // without the focus moving.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { rerender } = await render(<List now={['b open']} />);
  (page.getByRole('button', { name: 'b open' }).element() as HTMLElement).focus();
  await rerender(<List now={['a open', 'b open']} />);
  expect(shown()).toEqual(['b open', 'a open']);
  vi.advanceTimersByTime(20_000);
  vi.useRealTimers();
  await expect.poll(shown).toEqual(['a open', 'b open']);
});

test('the second of two quick taps does nothing to the row that has come under the finger', async () => {
  const pressed: string[] = [];
  // Hears clicks as they bubble, so one that the list stops while capturing is never recorded.
  const screen = (now: readonly string[]) => (
    <div onClick={({ target }) => void pressed.push((target as Element).textContent)}>
      <List now={now} />
    </div>
  );
  const { rerender } = await render(screen(['b open', 'c open']));
  const tap = (name: string, detail: number) =>
    page
      .getByRole('button', { name })
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  tap('b open', 1);
  await rerender(screen(['c open']));
  // Count 2 on another row than the first press: swallowed. Below, both presses hit c, so both
  // count.
  tap('c open', 2);
  expect(pressed).toEqual(['b open']);
  tap('c open', 1);
  tap('c open', 2);
  expect(pressed).toEqual(['b open', 'c open', 'c open']);
});
