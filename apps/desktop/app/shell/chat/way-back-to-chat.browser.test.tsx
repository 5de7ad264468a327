/*
 * Gives the hook a signed-in person and a history entry, and checks whether it offers a way back,
 * not where that way leads.
 */
import { afterEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { session } from '../../core/session/session.ts';
import { useWayBackToChat } from './way-back-to-chat.ts';

const before = session.get();
afterEach(() => {
  session.set(before);
  history.replaceState(null, '');
});

// In the second row the history entry alone decides. The last two have no such entry, so the
// path's third part must be the signed-in person's id: ada passes, ben doesn't.
test.each([
  ['harbour/Trips/Plan.html', null, false],
  ['harbour/Trips/Plan.html', 'lc1', true],
  ['harbour/.chat/ada/lc2/Plan.html', null, true],
  ['harbour/.chat/ben/lc3/Plan.html', null, false],
])('%s, opened from the chat %s, leads back there: %s', async (path, fromChat, isOffered) => {
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  history.replaceState(fromChat && { fromChat }, '');
  const { result } = await renderHook(() => useWayBackToChat(path));
  expect(result.current !== null).toBe(isOffered);
});
