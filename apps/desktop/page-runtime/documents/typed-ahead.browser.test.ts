import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../editing/written-page.ts';
import { installShellKeys } from './shell-keys.ts';

installShellKeys();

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
  await userEvent.keyboard(`{Control>}o{/Control}${keys}`);
  window.dispatchEvent(new FocusEvent('blur'));
  if (isBack) window.dispatchEvent(new FocusEvent('focus'));
  await new Promise((resolve) => setTimeout(resolve));
  const ahead = page.posted.filter(({ channel }) => channel === 'doc:typed-ahead');
  expect(ahead.map(({ payload }) => payload)).toEqual(told);
  expect(page.shown()).toBe(written);
});
