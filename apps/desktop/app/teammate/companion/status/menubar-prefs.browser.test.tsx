/*
 * Runs the menubar settings hook in a real React render, with an `invoke` made by each test in
 * place of the computer's program. The first test holds answers back to settle two overlapping
 * changes in reverse order. The second carries the module's shared list of who wants notifications
 * from one signed-in user to the next, so its three steps depend on their order.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { session } from '../../../core/session/session.ts';
import { noticesWantedBy, useMenubarPrefs } from './menubar-prefs.ts';

test('a refused setting takes back itself alone', async () => {
  // Answers to the two changes, in call order: 0 belongs to `login`, 1 to `notify`. The first read
  // is answered at once and takes no place here.
  const waits: PromiseWithResolvers<unknown>[] = [];
  const invoke = vi.fn((channel: string, _argument?: unknown): Promise<unknown> => {
    if (channel === 'w3:menubar:prefs') return Promise.resolve({ notify: false, login: false, theme: 'dark' });
    const wait = Promise.withResolvers<unknown>();
    waits.push(wait);
    return wait.promise;
  });
  const { result, act } = await renderHook(() => useMenubarPrefs(invoke));
  await expect.poll(() => result.current.p).toEqual({ notify: false, login: false, theme: 'dark' });
  await act(async () => {
    const login = result.current.set({ login: true });
    const notify = result.current.set({ notify: true });
    // The later change is answered while the earlier one still hangs, so the refusal must not
    // restore `notify: false` from its own older snapshot.
    waits[1]!.resolve({ notify: true, login: false, theme: 'dark' });
    await notify;
    waits[0]!.reject(new Error('refused'));
    expect(await login).toBeUndefined();
  });
  expect(result.current.p).toEqual({ notify: true, login: false, theme: 'dark' });
  expect(invoke.mock.calls.slice(1)).toEqual([
    ['w3:menubar:login-set', { on: true }],
    ['w3:menubar:prefs-set', { notify: true }],
  ]);
});

test('whoever wants notifications still does after somebody else has worked here', async () => {
  const shows = async (id: string, notify: boolean) => {
    session.set({ user: { id, displayName: null, email: null }, authChecked: true });
    // Made once per call, outside the hook's callback: a new function on each render would make
    // the hook's effect run again.
    const invoke = async () => ({ notify, login: false });
    const { result, unmount } = await renderHook(() => useMenubarPrefs(invoke));
    await expect.poll(() => result.current.p?.notify).toBe(notify);
    await unmount();
    return noticesWantedBy.get();
  };
  expect(await shows('ada', true)).toEqual(['ada']);
  expect(await shows('emil', false)).toEqual(['ada']);
  expect(await shows('ada', false)).toEqual([]);
});
