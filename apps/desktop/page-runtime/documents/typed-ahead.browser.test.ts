/*
 * Plays the moment between a key that opens something of the shell and the shell having the
 * keyboard. Each test sends the shortcut, types or pastes, and then sends the `blur` by which the
 * page learns that the keyboard has gone. What counts is which letters are posted as
 * `doc:typed-ahead` and which stand in the page. The key listener on `document` is installed once
 * for all tests.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { replaceHost } from '../core/frame/host-link.ts';
import { paste } from '../editing/clipboard/test-clipboard.ts';
import { openPage } from '../editing/written-page.ts';
import { installShellKeys } from './shell-keys.ts';

installShellKeys();

/** However long the keys after it take here, they are kept. */
function searchForFile(key = 'o'): void {
  // The time limit in `keepTypedAhead` is set on the fake clock, which nobody moves on, so it
  // can't run out during a slow test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const open = { key, ctrlKey: true, bubbles: true, cancelable: true, code: `Key${key.toUpperCase()}` };
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', open));
  vi.useRealTimers();
}

test.each([
  ['nos{Backspace}tes', false, [{ letters: 'notes' }], '<p>one^</p>'],
  // After Escape, the person writes on.
  ['no{Escape} two', false, [{ letters: '', isLeft: true }], '<p>one two^</p>'],
  // The shell waits for an answer.
  ['', false, [{ letters: '' }], '<p>one^</p>'],
  // A busy page hears only now that the search was open, and has been left.
  [' two', true, [], '<p>one two^</p>'],
])('%j, typed before the shell has the keyboard (back at once: %s)', async (keys, isBack, told, written) => {
  const page = openPage('<p>one^</p>');
  searchForFile();
  if (keys) await userEvent.keyboard(keys);
  window.dispatchEvent(new FocusEvent('blur'));
  // The focus returns before the timer in `handOver` has run: nothing is posted, and the letters
  // are written into the page.
  if (isBack) window.dispatchEvent(new FocusEvent('focus'));
  // `handOver` posts from a timer without a delay. This one is set later and so resolves after it.
  await new Promise((resolve) => setTimeout(resolve));
  const ahead = page.posted.filter(({ channel }) => channel === 'doc:typed-ahead');
  expect(ahead.map(({ payload }) => payload)).toEqual(told);
  expect(page.shown()).toBe(written);
});

test('Enter right after the key that prints is no new line', async () => {
  const page = openPage('<p>one^</p>');
  searchForFile('p');
  // Enter is kept from the page as well, but adds no letter.
  await userEvent.keyboard('{Enter}');
  window.dispatchEvent(new FocusEvent('blur'));
  await new Promise((resolve) => setTimeout(resolve));
  expect(page.shown()).toBe('<p>one^</p>');
  expect(page.posted.find(({ channel }) => channel === 'doc:ui')?.payload).toMatchObject({ open: 'print' });
});

test('what is pasted there goes along', async () => {
  const page = openPage('<p>one^</p>');
  searchForFile();
  await userEvent.keyboard('my ');
  // Pasted white space is folded and trimmed, so the line break goes. The space typed before it
  // stays, which gives "my notes".
  paste({ text: 'notes\n' });
  window.dispatchEvent(new FocusEvent('blur'));
  await new Promise((resolve) => setTimeout(resolve));
  const ahead = page.posted.filter(({ channel }) => channel === 'doc:typed-ahead');
  expect(ahead.map(({ payload }) => payload)).toEqual([{ letters: 'my notes' }]);
  expect(page.shown()).toBe('<p>one^</p>');
});

test('letters that a busy page hears late are handed over, too', async () => {
  const page = openPage('<p>one^</p>');
  const told: unknown[] = [];
  // The shell is busy as well, and says nothing yet.
  replaceHost((channel, args) => channel === 'doc:typed-ahead' && told.push(args[0]), { givesKeyboard: false });
  document.documentElement.dispatchEvent(new MouseEvent('mouseleave'));
  onTestFinished(() => void document.documentElement.dispatchEvent(new MouseEvent('mouseenter')));
  // Nobody types so fast behind a press beside the page.
  await new Promise((rest) => setTimeout(rest, 300));
  searchForFile();
  // Bound before the spy takes its place, or the replacement would call itself.
  const now = performance.now.bind(performance);
  // The clock runs 50 ms ahead while the events keep their own time stamps, so each key looks as
  // if it had waited that long.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 50);
  onTestFinished(() => clock.mockRestore());
  await userEvent.keyboard('notes');
  window.dispatchEvent(new FocusEvent('blur'));
  await expect.poll(() => told).toEqual([{ letters: 'notes' }]);
  expect(page.shown()).toBe('<p>one^</p>');
});
