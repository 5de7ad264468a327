import { afterEach, expect, test, vi } from 'vitest';
import { openSessionGate, type SessionStart } from './session-gate.tsx';

afterEach(() => void vi.useRealTimers());

test('whoever opens the app while the service is down is let in once it answers, without a press', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const start = vi.fn(async (): Promise<SessionStart> => 'unreachable');
  const gate = openSessionGate(start, true);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(gate.state()).toBe('unreachable');
  start.mockResolvedValue('in');
  window.dispatchEvent(new Event('online'));
  await gate.entered;
  const asked = start.mock.calls.length;
  await vi.advanceTimersByTimeAsync(600_000);
  expect([gate.state(), start.mock.calls.length]).toEqual(['in', asked]);
});
