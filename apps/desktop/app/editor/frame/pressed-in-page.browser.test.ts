/*
 * Plays a list of presses on a fake clock and checks that `hasPressed` doesn't take the press that
 * opened a page for one made in it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type FrameTarget, setEditorFrame } from './frame-target.ts';
import { hasPressed } from './pressed-in-page.ts';

/** Presses, in milliseconds from when the page comes, and a request of its scripts. A press counts for five seconds. */
test.each([
  ['opened by a press', [-50], 300, false],
  ['opened by a press, and pressed in since', [-50, 200], 300, true],
  ['opened by its address', [], 300, false],
  ['opened by its address, and pressed in', [200], 300, true],
  ['open for long, and pressed in', [-50, 8000], 8100, true],
  ['open for long', [-50], 8100, false],
])('a page %s', async (_what, presses, asks, isPressed) => {
  vi.useFakeTimers();
  onTestFinished(() => {
    setEditorFrame(null);
    vi.restoreAllMocks();
    vi.useRealTimers();
  });
  // The page comes 1000 ms from now, which leaves room for a press at -50.
  const begins = performance.now() + 1000;
  const isActive = () => {
    const now = performance.now() - begins;
    return presses.some((at) => now >= at && now < at + 5000);
  };
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockImplementation(isActive);
  vi.advanceTimersByTime(1000);
  setEditorFrame(document.createElement('iframe') as FrameTarget);
  vi.advanceTimersByTime(asks);
  const answer = hasPressed();
  // Asked at 300 after an opening press, the answer waits until 5100. The press at -50 has run out
  // by 4950, while one at 200 counts until 5200.
  await vi.advanceTimersByTimeAsync(6000);
  expect(await answer).toBe(isPressed);
});
