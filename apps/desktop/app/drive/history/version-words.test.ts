import { expect, test, vi } from 'vitest';
import type { Translate } from '../../core/words/translate.ts';
import { scrubberLayout, stepPoint } from './scrubber-layout.ts';
import { authorName, describeChange, failureText, groupByDate } from './version-words.ts';

const t = ((key: string, parameters = {}) =>
  [key.split('.')[1], ...Object.values(parameters)].join(' ')) as Translate;

test('versions stand by their time, spread apart, and each day has a first one', () => {
  const at = (...times: (number | string)[]) =>
    scrubberLayout(times.map((createdAt, id) => ({ id: String(id), createdAt })));
  expect(at(1000, 'never', 0, 10).map(({ pos }) => Number(pos.toFixed(3)))).toEqual([0, 0.206, 1]);
  expect(at(5)).toMatchObject([{ pos: 1, dayStart: true }]);
  const days = at('2026-03-01T10:00', '2026-03-01T23:59', '2026-03-02T00:01');
  expect(days.map(({ dayStart }) => dayStart)).toEqual([true, false, true]);
  expect([stepPoint(days, '1', -1)?.id, stepPoint(days, '2', 1)?.id, stepPoint([], null, 1)]).toEqual([
    '0',
    '2',
    undefined,
  ]);
});

test.each([
  [{ name: ' Ana ', email: 'x@y' }, 'Ana'],
  [{ email: 'ana@example.org' }, 'ana***'],
  [{ email: '@ana' }, '@ana'],
  [null, 'unknownAuthor'],
])('%j is called %s', (author, name) => {
  expect(authorName(author, t)).toBe(name);
});

test('files and days in words', () => {
  expect(describeChange(['a/Report%20Q1.pdf', 'b', 'c'], 3, 'folder', t)).toBe('editedMany Report Q1.pdf 2');
  expect(describeChange(['a/100%.pdf'], 1, 'folder', t)).toBe('editedOne 100%.pdf');
  expect(describeChange([], 4, 'folder', t)).toBe('changedFilesCount 4');
  const now = new Date('2026-06-10T12:00').getTime();
  vi.spyOn(Date, 'now').mockReturnValue(now);
  const groups = groupByDate(
    [{ createdAt: now }, { createdAt: now - 24 * 3_600_000 }, { createdAt: 0 }],
    t,
    'en',
  );
  expect(groups.map(([label]) => label).slice(0, 2)).toEqual(['today', 'yesterday']);
});

test.each([
  [new Error('{"message":"This folder is being published."}'), 'This folder is being published.'],
  [new Error('Busy'), 'Busy'],
  [new Error('{}'), ''],
  [new Error('<html>502 Bad Gateway</html>'), ''],
  [new TypeError('Failed to fetch'), ''],
])('of %s, people read “%s”', (error, words) => expect(failureText(error)).toBe(words));
