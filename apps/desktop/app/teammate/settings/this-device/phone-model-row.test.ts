/*
 * Checks that sizes become whole megabytes, at least one for anything above zero and no words for
 * nothing, and that a tablet is told by its touch points.
 */
import { expect, test } from 'vitest';
import { deviceWord, mbWords } from './phone-model-row.tsx';

test.each([
  [undefined, ''],
  [0, ''],
  [400_000, '1 MB'],
  [1_499_999, '1 MB'],
  [87_600_000, '88 MB'],
])('%d bytes read "%s"', (bytes, words) => expect(mbWords(bytes)).toBe(words));

test('a tablet that says it is a computer is a tablet', () => {
  const mac = { userAgent: 'Macintosh; Intel Mac OS X', maxTouchPoints: 5 };
  expect(deviceWord('ios', mac)).toBe('ipad');
  expect(deviceWord('ios', { userAgent: 'iPhone', maxTouchPoints: 5 })).toBe('iphone');
  expect(deviceWord('android', mac)).toBe('phone');
});
