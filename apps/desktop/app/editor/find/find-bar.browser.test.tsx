// The find bar against a frame that only notes what it is told.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { FindBar } from './find-bar.tsx';

/**
 * Both tests share this mock, so it has to be emptied between them.
 */
const send = vi.fn();

/**
 * Has to run before the bar is rendered: the bar sends its first search as it mounts, and that
 * call must already land in `send`.
 */
function showFrame(): void {
  const frame = document.createElement('iframe') as unknown as FrameTarget;
  frame.send = send;
  document.body.append(frame);
  setEditorFrame(frame);
}

// The order counts. Cleaning up unmounts a bar that still stands, which makes it send an empty
// search, so the mock is cleared last and the next test starts with no calls.
afterEach(() => {
  cleanup();
  document.querySelector('iframe')?.remove();
  send.mockClear();
});

/**
 * Joins the channel and the payload's values with spaces, in the order of the payload's keys: a
 * query `ap` with three options off reads `find:highlight ap false false false`. A message without
 * a payload is its channel alone.
 */
const told = () =>
  send.mock.calls.map(([channel, payload]) => [channel, ...Object.values(payload ?? {})].join(' '));

test('words are looked for as they are typed, and keys go from match to match', async () => {
  showFrame();
  const onClose = vi.fn();
  const screen = await render(<FindBar request={{ query: 'ap', n: 1 }} canReplace onClose={onClose} />);
  const field = screen.getByLabelText('Find in the page').last();
  // The words of the request are selected on opening, so `x` takes the place of `ap` and isn't
  // added to it.
  await userEvent.type(field, 'x');
  // `active` counts from zero, so 1 is shown as the second of three.
  takeFrameReport('find:result', { total: 3, active: 1, dynamic: 1 });
  await expect.element(screen.getByRole('status')).toHaveTextContent('2 of 3');
  await userEvent.keyboard('{Enter}{Shift>}{Enter}{/Shift}');
  await screen.getByRole('button', { name: 'Match case' }).click();
  expect(told()).toEqual([
    'find:highlight ap false false false',
    'find:highlight x false false false',
    'find:step 1',
    'find:step -1',
    'find:highlight x true false false',
  ]);
  // A frame that is ready again is told the words and options of now, not those the bar opened
  // with.
  takeFrameReport('frame:ready', undefined);
  expect(told().at(-1)).toBe('find:highlight x true false false');

  await screen.getByRole('button', { name: 'Replace', exact: true }).first().click();
  await userEvent.type(screen.getByLabelText('Replace with'), 'b{Enter}');
  expect(told().at(-1)).toBe('find:replace b');
  await screen.getByRole('button', { name: 'Replace all' }).click();
  expect(told().at(-1)).toBe('find:replaceAll b');
  await expect.element(screen.getByRole('status')).toHaveTextContent('2 replaced');
  // One match is left and one is dynamic: nothing replaceable has come back, so the message stays.
  // With 3 against 1 below, it gives way to the place.
  takeFrameReport('find:result', { total: 1, active: 0, dynamic: 1 });
  await expect.element(screen.getByRole('status')).toHaveTextContent('2 replaced');
  takeFrameReport('find:result', { total: 3, active: 0, dynamic: 1 });
  await expect.element(screen.getByRole('status')).toHaveTextContent('1 of 3');
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
  // The query is empty in this last search, hence the two spaces after the channel.
  await screen.unmount();
  expect(told().slice(-2)).toEqual(['find:highlight  false false false', 'doc:caret-return']);
});

test('a pattern that is none is called so, and a page that may not be changed offers no replacing', async () => {
  showFrame();
  const screen = await render(<FindBar request={{ query: '(', n: 1 }} canReplace={false} onClose={() => {}} />);
  await screen.getByRole('button', { name: /pattern/ }).click();
  // The bar tries the pattern itself, but says nothing about it before a first result has come.
  takeFrameReport('find:result', { total: 0, active: -1, dynamic: 0 });
  await expect.element(screen.getByRole('status')).toHaveTextContent('Not a valid pattern');
  expect(screen.getByRole('button', { name: 'Replace', exact: true }).elements()).toHaveLength(0);
});
