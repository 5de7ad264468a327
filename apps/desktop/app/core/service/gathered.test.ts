import { expect, onTestFinished, test, vi } from 'vitest';
import { gathered } from './gathered.ts';

test('a class that answers at once is counted twice: with the first answer, and when the others are there', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const read = vi.fn();
  const counting = gathered(read, 1000);
  for (let pupil = 0; pupil < 30; pupil++) counting.wish();
  expect(read).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(5000);
  expect(read).toHaveBeenCalledTimes(2);
  counting.wish();
  counting.wish();
  counting.end();
  vi.advanceTimersByTime(5000);
  expect(read).toHaveBeenCalledTimes(3);
});
