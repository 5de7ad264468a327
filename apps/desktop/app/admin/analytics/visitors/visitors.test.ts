/*
 * Checks how versions are matched and shortened and how sessions are gathered by day, with plain
 * values and no rendering. The two version helpers share the search for a commit at the end of the
 * text.
 */
import { expect, test } from 'vitest';
import { sessionDays } from './tables.tsx';
import { isCurrentVersion, shortVersion } from './versions.tsx';

const FULL = 'a3f91c2b77d0e1f2a3b4c5d6e7f8091a2b3c4d5e';

// Commits match on the length of the shorter, whatever the case. "a3f91c" has six digits, one too
// few to count as a commit, so it doesn't match.
test.each([
  ['1.38.0-a3f91c2', FULL, true],
  ['1.38.0-A3F91C2b', `1.38.0+${FULL}`, true],
  ['1.38.0-a3f91c', FULL, false],
  ['1.38.0-a3f91c3', FULL, false],
  ['development', 'development', true],
  ['development', '1.38.0', false],
  ['1.38.0', null, false],
])('%s, while %s is deployed: %s', (version, deployed, isCurrent) =>
  expect(isCurrentVersion(version, deployed)).toBe(isCurrent),
);

// Without a commit, 12 characters stay whole; 13 are cut to 11 and an ellipsis.
test.each([
  [`1.38.0-${FULL}`, 'a3f91c2b'],
  ['release-2026', 'release-2026'],
  ['release-2026x', 'release-202…'],
])('%s is written %s', (version, text) => expect(shortVersion(version)).toBe(text));

test('the two newest weeks are there, also days with guests alone', () => {
  const days = Array.from({ length: 20 }, (_, index) => `2026-03-${String(index + 1).padStart(2, '0')}`);
  const rows = sessionDays([
    ...days.map((day) => ({ day: `${day}T09:00:00Z`, userType: 'guest', count: 3 })),
    { day: new Date('2026-03-19T23:30:00Z'), userType: 'registered', count: 5 },
    { day: '2026-03-20', userType: 'constructor', count: 9 },
  ]);
  // Of days 1 to 20 the newest 14 remain, 20 down to 7.
  expect([rows.length, rows.at(-1)!.day]).toEqual([14, '2026-03-07']);
  expect(rows.slice(0, 2)).toEqual([
    { day: '2026-03-20', guest: 3, registered: 0 },
    { day: '2026-03-19', guest: 3, registered: 5 },
  ]);
});
