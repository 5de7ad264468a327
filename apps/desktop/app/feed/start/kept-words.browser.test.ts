/*
 * Checks whose unsent words outlast a sign-in that empties the tab: each row types as one visitor,
 * clears sessionStorage, signs in as somebody else and reads what is left.
 */
import { expect, test } from 'vitest';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { carryWords, keepWords, keptWords } from './kept-words.ts';

const person = (id: string, isGuest = false) => ({ id, displayName: id, email: null, isGuest }) as CurrentUser;

test.each([
  [null, 'A choir'],
  [person('g', true), 'A choir'],
  [person('ada'), ''],
])('of what was typed by %o, somebody who signs in on this device keeps %j', (typedBy, kept) => {
  session.set({ user: typedBy, authChecked: true });
  keepWords('A choir');
  // Has to run before the clear: it reads words and owner now, and its answer only writes.
  const putBack = carryWords();
  sessionStorage.clear();
  session.set({ user: person('ben'), authChecked: true });
  putBack();
  expect(keptWords()).toBe(kept);
});
