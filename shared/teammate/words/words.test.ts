/*
 * Checks the wording that people read for file sizes, kinds of file, past or coming times and the
 * time of a retry. Each case fixes its locale, and the times are built from local date parts, so
 * the results do not depend on the time zone of the machine.
 */
import { expect, test } from 'vitest';
import { formatBytes } from './format-bytes.ts';
import { kindFamily } from './kind-family.ts';
import { relativeTime, retryTimeText } from './relative-time.ts';

test.each([
  [-1, 'en', ''],
  [0, 'en', '0 B'],
  [1023, 'en', '1,023 B'],
  [1536, 'de', '1,5 KB'],
  [150.4 * 1024, 'en', '150 KB'],
  [1024 ** 2, 'en', '1 MB'],
  [5000 * 1024 ** 3, 'en', '5,000 GB'],
])('%d bytes read "%s": %s', (bytes, locale, text) => {
  expect(formatBytes(bytes, locale)).toBe(text);
});

test.each([
  ['application/vnd.openxmlformats-officedocument.presentationml.presentation', 'a', 'slides'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'a', 'sheet'],
  ['text/csv', 'a.txt', 'sheet'],
  ['', 'READ.MD', 'text'],
  ['', 'all.tar.gz', 'archive'],
  ['', 'clip.MOV', 'video'],
  [undefined, 'pdf', 'pdf'],
  ['unheard', undefined, 'file'],
] as const)('%s, %s is "%s"', (kind, name, family) => {
  expect(kindFamily(kind, name)).toBe(family);
});

test('times are near in words and far in dates', () => {
  // One in the morning of 2 March, as months count from zero. 23:00 the evening before is just two
  // hours away and must still read "yesterday", because days are counted by midnights and not by
  // 24 hours.
  const now = new Date(2026, 2, 2, 1).getTime();
  const at = (...time: [number, number, number, number?, number?]) =>
    relativeTime(new Date(...time).toISOString(), now, 'en');
  expect([
    at(2026, 2, 2, 1),
    at(2026, 2, 2, 0, 50),
    at(2026, 2, 1, 23),
    at(2026, 2, 3, 23),
    at(2026, 1, 10),
  ]).toEqual(['now', '10 min. ago', 'yesterday', 'tomorrow', 'Feb 10']);
  expect(relativeTime('soon', now)).toBe('');
  // A malformed language tag makes Intl throw a RangeError, and the English fallback answers.
  expect(relativeTime(new Date(now).toISOString(), now, 'no such language')).toBe('now');
});

test('a time to try again is never too early', () => {
  const minute = new Date(2026, 2, 2, 14, 5).getTime();
  expect(retryTimeText(minute, 'de')).toBe('14:05');
  // One millisecond past 14:05 rounds up to the next whole minute, while 14:05 exactly stays.
  expect(retryTimeText(minute + 1, 'de')).toBe('14:06');
});
