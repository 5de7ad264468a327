/*
 * Checks that typing preferences stay in step between windows that share one local storage. A
 * second window is played by writing to the storage directly and then sending the `storage` event
 * by hand, because browsers don't send it to the window that wrote.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { docTypingPrefs, followTypingPrefs, setDocTypingPrefs, TYPING_PREFS_KEY } from './typing-prefs.ts';

afterEach(() => localStorage.removeItem(TYPING_PREFS_KEY));

const stored = () => JSON.parse(localStorage.getItem(TYPING_PREFS_KEY)!);
/** As a second window does. */
const chooseElsewhere = (change: object) =>
  localStorage.setItem(TYPING_PREFS_KEY, JSON.stringify({ ...stored(), ...change }));

test('a spell check that was switched off in another window stays off, whatever is chosen here', () => {
  setDocTypingPrefs({ spellcheck: true });
  chooseElsewhere({ spellcheck: false });
  // Memory still says true for the spell check here, so the stored values must be read again
  // before the change is merged.
  setDocTypingPrefs({ liveWordCount: true });
  expect([stored(), docTypingPrefs()]).toEqual(
    Array(2).fill(expect.objectContaining({ spellcheck: false, liveWordCount: true })),
  );
});

test('a window hears at once what another one chooses', () => {
  setDocTypingPrefs({ spellcheck: true });
  const heard = vi.fn(() => docTypingPrefs().spellcheck);
  const end = followTypingPrefs(heard);
  chooseElsewhere({ spellcheck: false });
  window.dispatchEvent(new StorageEvent('storage', { key: 'other' }));
  window.dispatchEvent(new StorageEvent('storage', { key: TYPING_PREFS_KEY }));
  end();
  window.dispatchEvent(new StorageEvent('storage', { key: TYPING_PREFS_KEY }));
  // One result proves that the foreign key and the event after `end` were ignored; its value, that
  // the store was renewed first.
  expect(heard.mock.results).toEqual([{ type: 'return', value: false }]);
});
