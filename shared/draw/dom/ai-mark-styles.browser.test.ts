import { afterEach, expect, test, vi } from 'vitest';
import { ensureAiMarkStyles } from './ai-mark-styles.ts';

afterEach(() => vi.useRealTimers());

test('an idle mark blinks now and then, and nothing of it moves in between', () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] });
  ensureAiMarkStyles();
  const mark = (state: string) =>
    `<svg class="aim" data-state="${state}"><g class="aim-look"><rect class="aim-eye"/><rect class="aim-eye"/></g></svg>`;
  document.body.innerHTML = mark('idle');
  const moving = () => document.getAnimations().length;
  expect(moving()).toBe(0);
  vi.advanceTimersByTime(7000);
  expect(moving()).toBe(2);
  vi.advanceTimersByTime(1000);
  expect(moving()).toBe(0);
  document.body.innerHTML = mark('working');
  expect(moving()).toBe(1);
});
