/*
 * Renders the notifier with a faked service and its timer held back, then follows two watched
 * pages until neither has work. One analysis succeeds and is told of, the other fails and is
 * dropped silently.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { analysedPages, watchAnalysisRuns } from './analysis-watch.ts';
import { AnalyzeRunNotifier } from './analyze-run-notifier.tsx';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('an analysis that ends is told of once; one that was over before is not', async () => {
  const waiting: TimerHandler[] = [];
  const { setTimeout } = window;
  // Only delays of 8000 ms, the notifier's polling interval, are held back for `askAgain` to
  // release. Others run normally.
  vi.spyOn(window, 'setTimeout').mockImplementation(((run: TimerHandler, ms?: number) =>
    ms === 8000 ? waiting.push(run) : setTimeout(run, ms)) as typeof window.setTimeout);
  const askAgain = async () => {
    await expect.poll(() => waiting).toHaveLength(1);
    (waiting.pop() as () => void)();
  };
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const told: string[] = [];
  class Told {
    static permission = 'granted';
    constructor(title: string) {
      told.push(title);
    }
  }
  vi.stubGlobal('Notification', Told);
  const status = { quick: 'running', slow: 'queued' };
  vi.stubGlobal('fetch', async (address: string) => {
    const page = /pages\/(\w+)\//.exec(address)![1] as 'quick' | 'slow';
    const runs = [
      { runId: `${page}-old`, status: 'done' },
      { runId: page, status: status[page] },
    ];
    return Response.json({ runs });
  });
  await render(<AnalyzeRunNotifier />);
  watchAnalysisRuns('quick');
  watchAnalysisRuns('slow');
  // The first round must have seen `quick` running, or its end would count as old.
  await expect.poll(() => waiting).toHaveLength(1);
  status.quick = 'done';
  await askAgain();
  await expect.poll(() => [...analysedPages.get()]).toEqual(['slow']);
  expect(told).toHaveLength(1);
  status.slow = 'failed';
  await askAgain();
  await expect.poll(() => analysedPages.get().size).toBe(0);
  // Failing empties the watch list but adds no notice.
  expect(told).toHaveLength(1);
});
