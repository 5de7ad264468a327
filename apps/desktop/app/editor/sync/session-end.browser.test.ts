import { afterEach, expect, test, vi } from 'vitest';
import { session } from '../../core/session/session.ts';
import { SESSION_EXPIRED_EVENT } from '../../core/window-events.ts';
import { fetchWsTicket } from './sync-address.ts';

afterEach(() => vi.restoreAllMocks());

test('a session that ends under an open page is asked for anew, once, and never from a guest', async () => {
  const heard = vi.fn();
  window.addEventListener(SESSION_EXPIRED_EVENT, heard);
  const answer = vi.spyOn(window, 'fetch');
  const ask = async (status: number) => {
    answer.mockResolvedValueOnce(Response.json({ ticket: 't' }, { status }));
    await fetchWsTicket();
    return heard.mock.calls.length;
  };
  const person = { id: 'me', displayName: 'Me', email: null };
  session.set({ user: { ...person, isGuest: true }, authChecked: true });
  expect(await ask(401)).toBe(0);
  session.set({ user: person, authChecked: true });
  expect([await ask(200), await ask(401), await ask(401), await ask(200), await ask(401)]).toEqual([
    0, 1, 1, 1, 2,
  ]);
  window.removeEventListener(SESSION_EXPIRED_EVENT, heard);
});
