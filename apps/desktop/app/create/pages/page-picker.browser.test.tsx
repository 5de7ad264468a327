/*
 * Renders the picker in a browser with two folders and goes through it as a person at the keyboard
 * would: first the untouched list with its sections, then a query, a step down and Enter.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { PagePicker } from './page-picker.tsx';

const page = (path: string) => ({ type: 'file', name: path.split('/').at(-1)!, path }) as const;
const FOLDERS = [
  { name: 'Fair', tree: [page('w/Fair/Plan/index.html'), page('w/Fair/Stalls.html')] },
  { name: 'Boats', tree: [page('w/Boats/Knots.html')] },
];

afterEach(cleanup);

test('a page is found by its place and taken with the keyboard', async () => {
  const [onPick, onClose] = [vi.fn(), vi.fn()];
  await render(
    <PagePicker folders={FOLDERS} recent={['w/Boats/Knots.html']} onPick={onPick} onClose={onClose} />,
  );
  await expect.poll(() => document.querySelector('[role=option] .qo-name')?.textContent).toBe('Knots');
  expect([...document.querySelectorAll('.qo-part')].map((part) => part.textContent)).toEqual([
    'Opened last',
    'All pages',
  ]);
  // Both pages in "Fair" match by their folder and tie, so the name decides: "index.html" comes
  // before "Stalls.html", and one step down reaches the latter.
  await userEvent.keyboard('fair{ArrowDown}{Enter}');
  expect(onPick.mock.lastCall?.[0]).toMatchObject({ path: 'w/Fair/Stalls.html' });
  expect(onClose).toHaveBeenCalled();
});
