/*
 * Checks when `writeAt` may focus a text, and that a text refused the keyboard is kept and handed
 * out once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { installWriteAt, textAwaitingKeyboard, writeAt } from './write-at.ts';

installWriteAt();
afterEach(() => void vi.restoreAllMocks());

test.each([
  ['in a page that has the keyboard', true, null, true],
  ['while the shell has it', false, null, false],
  ['by a press', false, new MouseEvent('mousedown'), true],
])('text takes the keyboard %s: %s', (_when, hasFocus, event, isTaken) => {
  document.body.innerHTML = '<p contenteditable>one</p>';
  const line = document.querySelector('p')!;
  const focus = vi.spyOn(line, 'focus');
  vi.spyOn(document, 'hasFocus').mockReturnValue(hasFocus);
  // A blur of the window clears a press left over from the row before, which lasts 50 ms.
  dispatchEvent(new FocusEvent('blur'));
  // The press counts although `hasFocus` still answers false.
  if (event) dispatchEvent(event);
  writeAt(line);
  expect(focus.mock.calls.length > 0).toBe(isTaken);
  // Otherwise it waits for it, once.
  expect([textAwaitingKeyboard(), textAwaitingKeyboard()]).toEqual([isTaken ? null : line, null]);
});
