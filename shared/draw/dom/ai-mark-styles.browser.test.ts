/*
 * Steps a faked clock through one round of blinking in a real page, noting each change of the two
 * marks' eyes, and checks when the browser runs an animation.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { aiMarkSvg } from '../ai-mark.ts';
import { ensureAiMarkStyles } from './ai-mark-styles.ts';

afterEach(() => vi.useRealTimers());

test('idle marks blink now and then, one after the other, and no animation has the window drawn for it', () => {
  // Comes before ensureAiMarkStyles, whose interval would otherwise run on the real clock.
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] });
  ensureAiMarkStyles();
  document.body.innerHTML = aiMarkSvg() + aiMarkSvg();
  const shut = () =>
    [...document.querySelectorAll('.aim')].map(
      (mark) => getComputedStyle(mark.querySelector('.aim-eye')!).transform !== 'none',
    );
  const seen: string[] = [];
  for (let waited = 0; waited < 8000; waited += 50) {
    if (String(shut()) !== seen.at(-1)) seen.push(String(shut()));
    expect(document.getAnimations()).toEqual([]);
    vi.advanceTimersByTime(50);
  }
  // The first mark shuts from 7000 to 7130 ms, the second from 7250 to 7380.
  expect(seen).toEqual(['false,false', 'true,false', 'false,false', 'false,true', 'false,false']);
  document.body.innerHTML = aiMarkSvg({ state: 'working' });
  expect(document.getAnimations()).toHaveLength(1);
});
