import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { beginFrame } from '../frame/test-mode.ts';
import { installEarlyKeys } from './early-keys.ts';

beforeAll(async () => {
  beginFrame();
  // The first key would bring the keyboard here.
  await userEvent.click(document.body);
  installEarlyKeys();
});
afterEach(() => void vi.restoreAllMocks());

test.each([
  ['letters', 'ver ', 'over ^ne'],
  ['keys that change something', '{Backspace}{ArrowRight}a{Delete}', 'na^'],
  ['a key that somebody takes', 'v{Escape}e', 'ove^ne'],
])('%s that come before the keyboard are typed at the caret once it is here', async (_what, keys, written) => {
  document.body.innerHTML = '<p>one</p>';
  const line = document.querySelector('p')!;
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const heard = vi.fn((event: Event) => event.preventDefault());
  line.addEventListener('keydown', (event) => event.key === 'Escape' && heard(event));
  // As the caret comes back.
  addEventListener(
    'focus',
    () => {
      line.contentEditable = 'true';
      line.focus();
      getSelection()!.collapse(line.firstChild, 1);
    },
    { once: true },
  );
  await userEvent.keyboard(keys);
  expect(line.textContent).toBe('one');

  hasFocus.mockRestore();
  dispatchEvent(new FocusEvent('focus'));
  getSelection()!.getRangeAt(0).insertNode(document.createTextNode('^'));
  expect(line.textContent).toBe(written);
  expect(heard).toHaveBeenCalledTimes(keys.includes('Escape') ? 1 : 0);
});
