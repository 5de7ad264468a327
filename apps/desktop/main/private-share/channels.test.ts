/*
 * Registers the sharing channels under fake timers with no view contents, then checks that the
 * interval alone asks for the credential, once for each half minute that passes.
 */
import { expect, test, vi } from 'vitest';
import { standInHost } from '../../platform/stand-in-host.ts';
import { type PrivateShareOptions, registerPrivateShareIPC } from './channels.ts';

test('who waits for a key gets it while only the main window is open', async () => {
  vi.useFakeTimers();
  const credential = vi.fn(async () => '');
  const options = {
    host: standInHost(),
    service: { origin: 'http://service.test', credential, usageHeaders: () => ({}) },
    identity: () => ({ user: { id: 'ada', displayName: 'Ada', email: null }, cloudWorkspaces: [] }),
    localContents: () => null,
  };
  registerPrivateShareIPC(options as unknown as PrivateShareOptions);
  for (let rounds = 1; rounds <= 2; rounds++) {
    // As long as the interval in the registration: a shorter step would end before its run.
    await vi.advanceTimersByTimeAsync(30_000);
    expect(credential).toHaveBeenCalledTimes(rounds);
  }
  vi.useRealTimers();
});
