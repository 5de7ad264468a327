/*
 * Checks how the card words durations, times, places and counts. A small t writes the end of the
 * key and the values it was given, so the tests see which text was chosen without depending on a
 * translation.
 */
import { expect, test } from 'vitest';
import { filled, type TextParameters } from '../../../core/words/translate.ts';
import { GAP, likelyLabel, primaryFor, secs, whenLabel } from './labels.ts';

/**
 * "teammate.w3.sources.lookIn" with the name Rent becomes "lookIn {name}", which is filled to
 * "lookIn Rent".
 */
const t = (key: string, parameters?: TextParameters) =>
  filled(
    `${key.split('.').at(-1)}${Object.keys(parameters ?? {})
      .map((name) => ` {${name}}`)
      .join('')}`,
    parameters,
  );

// One digit is kept below 10,000 ms, so 9999 is rounded up to "10.0" while 10,000 gives "10". What
// isn't a positive, finite number counts as 0.
test.each([
  [9999, '10.0'],
  [3210, '3.2'],
  [10_000, '10'],
  [-5, '0.0'],
  ['x', '0.0'],
  [Number.POSITIVE_INFINITY, '0.0'],
])('%s ms are %s seconds', (ms, said) => {
  expect(secs(ms, 'en')).toBe(said);
});

test('a number in a language that nobody knows is written plainly', () => {
  expect(secs(3210, 'not a language')).toBe('3.2');
});

/** By the clock on the wall, which is put forward in the night of the 29th in half of the world. */
const at = (day: number, hours: number, minutes: number) => new Date(2026, 2, day, hours, minutes).getTime();
/**
 * One hour before 0:30 on the 29th, which must still be "tomorrow": the days are counted from
 * midnight to midnight, not in spans of 24 hours.
 */
const NOW = at(28, 23, 30);

test.each([
  ['en', NOW, '11:30 PM'],
  ['en', at(29, 0, 30), 'dayTime tomorrow 12:30 AM'],
  ['de', at(29, 0, 30), 'dayTime morgen 0:30'],
  ['en', at(27, 23, 30), 'dayTime Mar 27 11:30 PM'],
  ['en', at(31, 23, 30), 'dayTime Mar 31 11:30 PM'],
])('in %s, the time %i', (locale, time, said) => {
  // Intl may put a special narrow space before PM, so every kind of space is made a plain one
  // before comparing.
  expect(whenLabel(time, locale, t, NOW).replace(/\s/g, ' ')).toBe(said);
});

test('places and their counts', () => {
  const folder = { id: 'a', kind: 'folder', name: 'Rent' } as const;
  expect(primaryFor(folder, t)).toBe('lookIn Rent');
  expect(primaryFor({ ...folder, kind: 'computer' }, t)).toBe('lookEverywhere');
  expect(primaryFor(undefined, t)).toBeNull();
  expect(likelyLabel({ ...folder, likely: 1 }, t)).toBe('likelyOne');
  expect(likelyLabel({ ...folder, likely: 1, atLeast: true }, t)).toBe('atLeast 1');
  // The count itself isn't in the text: GAP marks where it is to be drawn.
  expect(likelyLabel({ ...folder, likely: 0 }, t)).toBe(`likely ${GAP}`);
  expect(likelyLabel({ ...folder, kind: 'computer', likely: 7 }, t)).toBeNull();
  expect(likelyLabel(folder, t)).toBeNull();
});
