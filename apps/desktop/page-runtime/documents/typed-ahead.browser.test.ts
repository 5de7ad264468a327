import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../editing/written-page.ts';
import { installShellKeys } from './shell-keys.ts';

installShellKeys();

test.each([
  ['nos{Backspace}tes', [{ letters: 'notes' }], '<p>one^</p>'],
  // After Escape, the person writes on.
  ['no{Escape} two', [{ letters: '', isLeft: true }], '<p>one two^</p>'],
  ['', [], '<p>one^</p>'],
])('%j, typed before the shell has the keyboard', async (keys, told, written) => {
  const page = openPage('<p>one^</p>');
  await userEvent.keyboard(`{Control>}o{/Control}${keys}`);
  window.dispatchEvent(new FocusEvent('blur'));
  const ahead = page.posted.filter(({ channel }) => channel === 'doc:typed-ahead');
  expect(ahead.map(({ payload }) => payload)).toEqual(told);
  expect(page.shown()).toBe(written);
});
