/*
 * Checks how country codes are named and how raw rows become days, totals and coloured segments.
 * Each case passes literal input to the functions and compares the whole result, order included.
 */
import { expect, test } from 'vitest';
import { mixSegments, OTHER_COLOUR, pivotDayCountry, windowTotals } from './mix.ts';
import { countryFlag, countryName } from './names.ts';

// "QX" has the form of a code but names no region, so it comes back as it is. "constructor" must
// not find an inherited property in the lookup of names.
test.each([
  ['DE', 'Germany'],
  ['de', 'de'],
  ['DEU', 'DEU'],
  ['QX', 'QX'],
  ['?', 'Unknown'],
  ['(before capture)', 'Before capture'],
  ['constructor', 'constructor'],
])('%s is %s', (code, name) => expect(countryName(code)).toBe(name));

test('only a region has a flag', () => expect(['SE', '?'].map(countryFlag)).toEqual(['🇸🇪', '']));

test('counts are added by day and country, and what is no count is left out', () => {
  const rows = [
    { day: '2026-03-02', country: 'DE', count: 2 },
    { day: '2026-03-01', country: 'FR', count: 1 },
    { day: new Date('2026-03-02T10:00:00Z'), country: 'DE', count: 3 },
    { day: '2026-03-02', country: null, count: 4 },
    { day: '2026-03-02', country: 'FR', count: 0 },
    { day: '2026-03-02', country: 'FR', count: -1 },
    { day: '2026-03-02', country: 'FR', count: Number.NaN },
    null,
  ];
  // 2 from the text and 3 from the `Date` fall on the same UTC day. The null country is counted
  // under "?".
  const known = { country: 'DE', count: 5 };
  const unknown = { country: '?', count: 4 };
  const french = { country: 'FR', count: 1 };
  expect(pivotDayCountry(rows)).toEqual([
    { dayKey: '2026-03-01', total: 1, countries: [french] },
    { dayKey: '2026-03-02', total: 9, countries: [known, unknown] },
  ]);
  expect(windowTotals(rows)).toEqual([known, unknown, french]);
});

test('countries without a colour are one segment, the last', () => {
  const countries = [
    { country: 'B', count: 5 },
    { country: 'A', count: 3 },
    { country: '?', count: 2 },
  ];
  // B is larger than A but has no colour, so it joins "?" in the last segment: 5 + 2 = 7 of 10.
  const colourOf = (code: string) => (code === 'A' ? 'teal' : OTHER_COLOUR);
  expect(mixSegments({ dayKey: '', total: 10, countries }, colourOf)).toEqual([
    { key: 'A', colour: 'teal', count: 3, share: 0.3 },
    { key: 'other', colour: OTHER_COLOUR, count: 7, share: 0.7 },
  ]);
  expect(mixSegments({ dayKey: '', total: 0, countries: [] }, colourOf)).toEqual([]);
});
