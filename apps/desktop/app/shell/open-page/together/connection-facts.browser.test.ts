/*
 * Drives the connection facts by hand under fake timers and compares which of them differ from a
 * calm day. The store and its timers are shared by all tests here, so each test has to leave them
 * calm for the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isDeployDraining } from '../../../core/boot/deploy-resilience.ts';
import { setSaveStatus } from '../saving/save-status.ts';
import {
  connectionFacts,
  connectionLost,
  connectionMade,
  installConnectionFacts,
  RECONNECTING_AFTER_MS,
  STUCK_AFTER_MS,
  serviceUpdating,
  UNREACHABLE_AFTER_MS,
} from './connection-facts.ts';

// Called once for the file: each further call would add another set of window listeners and
// another follower of the save state.
installConnectionFacts();
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Pulses that still run must end while the fake clock is there, or their facts would stay true
  // in the next test.
  vi.runAllTimers();
  vi.useRealTimers();
});

/** The names of what differs from a calm day. */
function told(): string[] {
  // These two are true on a calm day, so they are turned round; the rest are true only when there
  // is something to tell.
  const { online, serverReachable, ...others } = connectionFacts.get();
  const facts = { offline: !online, away: !serverReachable, ...others };
  return Object.entries(facts).flatMap(([name, holds]) => (holds ? [name] : []));
}

test('only a connection that stays away is told of, and so is its return', () => {
  connectionLost();
  // One millisecond short of the limit: the return clears both timers, so the long wait after it
  // finds nothing to tell.
  vi.advanceTimersByTime(RECONNECTING_AFTER_MS - 1);
  connectionMade();
  vi.advanceTimersByTime(UNREACHABLE_AFTER_MS);
  expect(told()).toEqual([]);
  connectionLost();
  vi.advanceTimersByTime(RECONNECTING_AFTER_MS);
  expect(told()).toEqual(['collabReconnecting']);
  // The line has now been away for 3,000 + 15,000 ms, which is past the 15,000 that count from the
  // cut.
  vi.advanceTimersByTime(UNREACHABLE_AFTER_MS);
  expect(told()).toEqual(['away', 'collabReconnecting']);
  connectionMade();
  expect(told()).toEqual(['backOnlinePulse']);
  vi.runAllTimers();
  expect(told()).toEqual([]);
});

test('a service that is being updated is told of until the next connection', () => {
  serviceUpdating();
  connectionLost();
  expect([told(), isDeployDraining()]).toEqual([['serverDraining'], true]);
  // No pulse follows, since the line came back before its loss was told.
  connectionMade();
  expect([told(), isDeployDraining()]).toEqual([[], false]);
});

test('a session that ends saves nothing', () => {
  setSaveStatus('saved');
  setSaveStatus('retrying');
  vi.advanceTimersByTime(STUCK_AFTER_MS);
  // This takes the stuck notice away without a pulse, which only a save that succeeds may give.
  setSaveStatus('error', 'signin');
  expect(told()).toEqual([]);
});

test('a save is stuck when it has kept failing, also while it is tried again', () => {
  setSaveStatus('retrying');
  vi.advanceTimersByTime(STUCK_AFTER_MS / 2);
  setSaveStatus('saving');
  setSaveStatus('retrying');
  // Two halves of 7,500 ms make up the 15,000 only because "saving" in between neither stops the
  // timer nor starts it anew.
  vi.advanceTimersByTime(STUCK_AFTER_MS / 2);
  expect(told()).toEqual(['saveStuck']);
  setSaveStatus('saving');
  expect(told()).toEqual(['saveStuck']);
  setSaveStatus('saved');
  expect(told()).toEqual(['saveRecoveredPulse']);
});
