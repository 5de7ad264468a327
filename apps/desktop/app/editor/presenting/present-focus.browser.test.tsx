import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePresentFocus } from './present-focus.ts';

test('the slide has the keyboard while it is presented, and gives it back', async () => {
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
