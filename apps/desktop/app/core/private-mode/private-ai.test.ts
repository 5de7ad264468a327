/*
 * Takes one account through sign-in, a change of name and sign-out, against a bridge whose `get`
 * is true only while "ada" is bound. Session changes drive the binding, and the bridge's answers
 * come back through the store to the subscriber. `onChange` is hooked up once, however often an
 * account is bound.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { shellCapabilities } from '../host/host.ts';
import { session } from '../session/session.ts';
import { followPrivateAi, isPrivateAi, subscribePrivateAi } from './private-ai.ts';

vi.mock('../host/host.ts', () => ({ isLocalContext: () => false, shellCapabilities: vi.fn() }));
afterEach(() => vi.restoreAllMocks());

test('the main process learns who signs in and out, and its word counts', async () => {
  let tell = (_: boolean) => {};
  let account = '';
  const privateMode = {
    get: async () => account === 'ada',
    bindSession: vi.fn(async (id: string) => void (account = id)),
    onChange: vi.fn((hear: typeof tell) => void (tell = hear)),
  };
  vi.mocked(shellCapabilities).mockReturnValue({ aiDevice: { privateMode } } as never);
  followPrivateAi();
  const heard: boolean[] = [];
  subscribePrivateAi((isOn) => heard.push(isOn));
  const user = { id: 'ada', displayName: null, email: null };
  session.set({ user, authChecked: false });
  // Only the name differs, so the account and workspace stay the same and nothing is bound again.
  session.set({ user: { ...user, displayName: 'Ada' }, authChecked: true });
  await vi.waitFor(() => expect(isPrivateAi()).toBe(true));
  tell(false);
  session.set({ user: null, authChecked: true });
  await vi.waitFor(() => expect(account).toBe(''));
  expect(privateMode.bindSession.mock.calls.map(([id]) => id)).toEqual(['', 'ada', '']);
  expect(privateMode.onChange).toHaveBeenCalledOnce();
  expect(heard).toEqual([true, false]);
});
