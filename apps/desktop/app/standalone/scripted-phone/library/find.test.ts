/*
 * Searches the sample library at fixed times and compares the scenes found, order included. The
 * second test moves the clock through the year, because the library's dates are reckoned from it.
 */
import { expect, test } from 'vitest';
import type { PhoneAskWire } from '../../../teammate/phone/native/photo-records.ts';
import { findIn } from './find.ts';
import { sampleLibrary } from './items.ts';

/**
 * Months count from 0 here, so this is noon on 28 December.
 */
const library = sampleLibrary(new Date(2026, 11, 28, 12));
const sceneOf = (id: string) => library.find((item) => item.id === id)!.scene;

test.each<[text: string, wire: PhoneAskWire, scenes: string[]]>([
  ['bãi biển', { dur: { gt: 3 } }, ['beach']],
  ['', { kinds: ['video'], sort: 'shortest' }, ['cake', 'beach']],
  ['flour', {}, ['screen']],
  ['snow', { months: [1], sort: 'oldest' }, ['mountains', 'snow', 'snow']],
  ['unicorn', {}, []],
])('the phone finds “%s” %o', (text, wire, scenes) => {
  expect(findIn(library, text, wire, 10).map(({ id }) => sceneOf(id))).toEqual(scenes);
});

test('last summer, May and this week always hold something', () => {
  // On the first of these days nearly the whole year is still to come, so the dates must fall back
  // a year.
  for (const now of [new Date(2027, 0, 1), new Date(2027, 6, 2), new Date(2027, 8, 30)]) {
    const items = sampleLibrary(now);
    expect(items.every(({ takenAt }) => takenAt === null || takenAt <= now.getTime())).toBe(true);
    for (const month of [5, 7, 8]) expect(findIn(items, '', { months: [month] }, 10).length).toBeGreaterThan(1);
  }
});
