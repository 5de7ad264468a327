import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { holdWords } from './held-words.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('words go into the page at a pause, and every five seconds while somebody types on', () => {
  const write = vi.fn();
  const words = holdWords(write, 500);
  const type = (letters: number) => {
    for (let at = 0; at < letters; at++) {
      words.typed();
      vi.advanceTimersByTime(100);
    }
  };
  type(5);
  expect(write).not.toHaveBeenCalled();
  vi.advanceTimersByTime(400);
  expect(write).toHaveBeenCalledTimes(1);
  type(105);
  expect(write).toHaveBeenCalledTimes(3);
  words.end();
  expect(write).toHaveBeenCalledTimes(4);
});
