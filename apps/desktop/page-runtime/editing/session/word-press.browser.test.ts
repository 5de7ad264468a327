/*
 * Sends made-up mouse and key events through the installed listeners, then reads the browser's
 * selection and the shared editingElement. The frame and the listeners are set up once for the
 * file, while the open session and the clock are put back after each test.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { beginFrame } from '../../core/frame/test-mode.ts';
import { editingElement } from './editing-state.ts';
import { stopTextEditing } from './text-session.ts';
import { installWordPress, openTextAt } from './word-press.ts';

beforeAll(() => {
  beginFrame();
  installWordPress();
});
afterEach(() => {
  stopTextEditing();
  vi.useRealTimers();
});

test.each([
  ['selects the word', false, 'two'],
  ['selects nothing once a key was quicker', true, ''],
])('a double click %s', (_what, isKeyFirst, selected) => {
  // The word is selected in a timeout without delay, so advancing the clock by 0 runs it.
  vi.useFakeTimers();
  document.body.innerHTML = '<p>one two</p>';
  const line = document.querySelector('p')!;
  // Offset 5 lies between t and w; the selection should grow to 4 to 7.
  getSelection()!.collapse(line.firstChild, 5);
  line.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  if (isKeyFirst) line.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, key: 'x' }));
  vi.advanceTimersByTime(0);
  expect(getSelection()!.toString()).toBe(selected);
});

test('a shape is written in where its words stand, and a line of a drawing nowhere', () => {
  document.body.innerHTML =
    '<div data-lx-shape="ellipse"><svg></svg><div data-lx-shape-text>one</div></div><div data-lx-line="line"><svg></svg></div>';
  const [shape, line] = document.querySelectorAll<HTMLElement>('body > div');
  expect(openTextAt(shape!, 0, 0)).toBe(true);
  expect(editingElement).toBe(shape!.lastElementChild);
  expect(openTextAt(line!, 0, 0)).toBe(false);
  // The refusal must not leave an empty text host behind.
  expect(line!.childElementCount).toBe(1);
});
