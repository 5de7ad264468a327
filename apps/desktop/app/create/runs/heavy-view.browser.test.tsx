/*
 * Plants the mark that a dead page would leave, then checks that it is remembered and keeps a
 * build from being reopened. The crash is read once and kept in module state, so the mark must
 * stand before the first hold, and the hook at the end relies on that memory.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { crashBefore, HEAVY_VIEW_KEY, holdHeavyView } from './heavy-view.ts';
import { useResumeFlowAfterReload } from './resume-flow.ts';

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  sessionStorage.clear();
});

test('a live video that has taken the tab down is not brought back', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  sessionStorage.setItem(HEAVY_VIEW_KEY, '{"view":"video-live","at":5}');
  const mark = () => sessionStorage.getItem(HEAVY_VIEW_KEY);
  const [first, second] = [holdHeavyView('other'), holdHeavyView('other')];
  first();
  // Giving the same hold back twice counts once; otherwise the mark would go while `second` still
  // holds.
  first();
  expect(mark()).toContain('other');
  second();
  expect([mark(), crashBefore()]).toEqual([null, { view: 'video-live', at: 5 }]);
  holdHeavyView('other');
  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  expect(mark()).toBeNull();

  const runs = [{ id: 'a', state: 'generating', createSessionId: 'ab12' }];
  vi.stubGlobal('fetch', async () => Response.json({ runs }));
  const onResume = vi.fn();
  await renderHook(() => useResumeFlowAfterReload('ada', onResume, 'ab12'));
  await expect.poll(() => warn.mock.calls.flat().join()).toContain('not reopening');
  expect(onResume).not.toHaveBeenCalled();
});
