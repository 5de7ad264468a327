import { afterEach, expect, test, vi } from 'vitest';
import { aiMarkSvg } from '../ai-mark.ts';
import { ensureAiMarkStyles } from './ai-mark-styles.ts';

afterEach(() => vi.useRealTimers());

test('an idle mark blinks now and then, and nothing of it moves in between', () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] });
  ensureAiMarkStyles();
  document.body.innerHTML = aiMarkSvg();
  const moving = () => document.getAnimations().length;
  expect(moving()).toBe(0);
  vi.advanceTimersByTime(7000);
  expect(moving()).toBe(2);
  vi.advanceTimersByTime(1000);
  expect(moving()).toBe(0);
  document.body.innerHTML = aiMarkSvg({ state: 'working' });
  expect(moving()).toBe(1);
});
