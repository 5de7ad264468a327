/*
 * Checks in a real browser which iframe `usePresentFocus` gives the keyboard to. Real iframes of
 * chosen sizes are put on the page, the hook is rendered, and `document.activeElement` shows the
 * outcome. The first test waits for the real timer, the second drives a faked one.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { usePresentFocus } from './present-focus.ts';

test('the slide has the keyboard while it is presented, and gives it back', async () => {
  // Only the middle one qualifies: 190px is below the hook's 200px limit, and the widest is hidden
  // below.
  const [small, slide, hidden] = ['190px', '400px', '600px'].map((width) => {
    const frame = document.createElement('iframe');
    Object.assign(frame.style, { width, height: '200px' });
    document.body.append(frame);
    return frame;
  });
  hidden!.style.visibility = 'hidden';
  const view = await renderHook((presenting?: boolean) => usePresentFocus(presenting === true), {
    initialProps: true,
  });
  await expect.poll(() => document.activeElement).toBe(slide);
  await view.rerender(false);
  expect(document.activeElement).toBe(document.body);
  for (const frame of [small, slide, hidden]) frame!.remove();
});

test('the page in which a deck was edited gets no keys while the presented one is on its way', async () => {
  const [edited, presented] = [1, 2].map(() => {
    const frame = Object.assign(document.createElement('iframe'), { send() {}, isReady: true }) as FrameTarget;
    Object.assign(frame.style, { width: '400px', height: '200px' });
    document.body.append(frame);
    onTestFinished(() => frame.remove());
    return frame;
  });
  presented!.style.visibility = 'hidden';
  setEditorFrame(presented!);
  onTestFinished(() => setEditorFrame(null));
  const focused = vi.spyOn(edited!, 'focus');
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const view = await renderHook(() => usePresentFocus(true));
  // That is 400 ticks of 150 ms. Ticks that find no frame don't count as tries, so the hook's 12
  // are still unspent when the frame appears.
  vi.advanceTimersByTime(60_000);
  presented!.style.visibility = '';
  vi.advanceTimersByTime(1000);
  expect(document.activeElement).toBe(presented);
  expect(focused).not.toHaveBeenCalled();
  await view.unmount();
});
