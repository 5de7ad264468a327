/*
 * Takes one mounted hook through success, a failed reload, a change of days and recovery, with
 * fetch replaced by a stub that a flag turns from figures to a 500. The steps build on each other,
 * so their order matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { useWorkspaceActivity } from './use-activity.ts';

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

test('figures stay when they can’t be read anew, but never stand for other days', async () => {
  let isDown = false;
  vi.stubGlobal('fetch', async () =>
    isDown ? Response.json({ error: 'down' }, { status: 500 }) : Response.json({ days: 90 }),
  );
  const { result, rerender, act } = await renderHook((days?: number) => useWorkspaceActivity('w1', days ?? 90));
  await expect.poll(() => result.current.state).toBe('ready');
  isDown = true;
  await act(() => result.current.reload());
  await expect.poll(() => result.current.busy).toBe(false);
  expect(result.current.data).toEqual({ days: 90 });
  // Still down: the 90 days that are held can't answer for 7, so they go.
  await rerender(7);
  await expect.poll(() => result.current.state).toBe('error');
  expect(result.current.data).toBeNull();
  isDown = false;
  await act(() => result.current.reload());
  await expect.poll(() => result.current.state).toBe('ready');
});
