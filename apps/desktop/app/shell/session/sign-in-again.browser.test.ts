/*
 * Drives the window's expiry event under fake timers and reads the `signInAgain` store, so that
 * refusals before, during and after the question can be told apart.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { session, signInAgain } from '../../core/session/session.ts';
import { SESSION_EXPIRED_EVENT } from '../../core/window-events.ts';
import { installSignInAgain } from './sign-in-again.ts';

test('requests that are refused while somebody signs in again don’t ask once more afterwards', () => {
  vi.useFakeTimers();
  const field = document.body.appendChild(document.createElement('input'));
  const end = installSignInAgain();
  onTestFinished(() => {
    vi.useRealTimers();
    end();
    field.remove();
    signInAgain.set(false);
    session.set({ user: null, authChecked: false });
  });
  // `ask` opens nothing without a user whose `authChecked` is true.
  session.set({ user: { id: 'mia', displayName: 'Mia', email: 'mia@a.test' }, authChecked: true });
  const refused = () => window.dispatchEvent(new Event(SESSION_EXPIRED_EVENT));
  field.focus();
  refused();
  refused();
  vi.advanceTimersByTime(1000);
  expect(signInAgain.get()).toBe(true);
  // The password.
  refused();
  vi.advanceTimersByTime(500);
  signInAgain.set(false);
  // The refusal while the question was open returned early in `hear`, so no further `ask` is
  // waiting to run.
  vi.advanceTimersByTime(5000);
  expect(signInAgain.get()).toBe(false);
  refused();
  vi.advanceTimersByTime(1000);
  expect(signInAgain.get()).toBe(true);
});
