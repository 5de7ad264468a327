/*
 * Checks how a typed ask for photos turns into kinds, times, an order, a count and the words left
 * to look for. Most cases go through `read`, which joins the shared reader with the phone's own
 * layer at one fixed instant, so that "last summer" has a constant answer. `days` turns the
 * windows that come back into calendar dates for comparing. The remaining tests call the helpers
 * for clock changes, languages and cell words directly.
 */
import { expect, test } from 'vitest';
import { readAsk } from '#shared/asks/reader/read-ask.ts';
import { askLanguages } from './ask-languages.ts';
import { cellText } from './cell-text.ts';
import { OCCASION_YEARS, readPhoneAskWith } from './occasions.ts';
import { instantOf } from './read-phone-ask.ts';

/**
 * In the middle of July, May is already over this year while September and Christmas are still to
 * come; the tests on years left out depend on that.
 */
const NOW = Date.parse('2026-07-15T10:00Z');
const HANOI = 7 * 60;

/**
 * The offset goes in twice and must agree: as a number for the shared reader, which finds the
 * calendar days, and as a function for the phone's layer, which turns those days into instants.
 */
function read(q: string, now = NOW, tzMin = 0) {
  const tzMinAt = () => tzMin;
  return readPhoneAskWith(q, (text) => readAsk(text, now, tzMin), now, { tzMinAt, appLang: 'en' });
}

/** The first and the last day of a window, as the device's clock shows them. */
function days([from, to]: [number, number], tzMin = 0): string {
  // Adding the offset makes the UTC text show the local date. A window ends one millisecond before
  // midnight, so its last day is included: an end of 23:59:59.999 on August 31 gives 2025-08-31.
  return [from, to].map((at) => new Date(at + tzMin * 60_000).toISOString().slice(0, 10)).join(' ');
}

// Each row holds the ask, the words that remain, the filters without their windows, the one window
// expected, and the count. A window left out means that there must be none.
test.each([
  ['videos of the beach last summer', 'beach', { kinds: ['video'] }, '2025-06-01 2025-08-31'],
  ['screenshots from May', '', { kinds: ['screenshot'], months: [5] }],
  ['the three newest selfies', 'selfies', { kinds: ['photo'], sort: 'newest' }, undefined, 3],
  ['videos longer than 2 minutes', '', { kinds: ['video'], dur: { gt: 120 } }],
  ['photos from the US', 'US', { kinds: ['photo'] }],
  ['the oldest photo of my dog', 'dog', { kinds: ['photo'], sort: 'oldest' }],
  ['ảnh bãi biển mùa hè năm ngoái', 'bãi biển', { kinds: ['photo'] }, '2025-06-01 2025-08-31'],
  ['ảnh tự sướng', 'tự sướng', { kinds: ['photo'] }],
  ['Fotos vom Strand', 'Strand', { kinds: ['photo'] }],
  ['my birthday last year', 'birthday', { kinds: ['photo', 'video'] }, '2025-01-01 2025-12-31'],
  ['fireworks', 'fireworks', { kinds: ['photo', 'video'] }],
  ['Sonnenuntergang', 'Sonnenuntergang', { kinds: ['photo', 'video'] }],
  ['photos of the sunset', 'sunset', { kinds: ['photo'] }],
  ['selfie at sunset', 'selfie sunset', { kinds: ['photo'] }],
  ['beach', 'beach', {}],
  // A year that belongs to a time.
  ['summer photos 2025', '', { kinds: ['photo'] }, '2025-06-01 2025-08-31'],
  ['halloween videos 2023', '', { kinds: ['video'] }, '2023-10-31 2023-10-31'],
  // Names, and words that only their accents tell from small ones.
  ['Photos with Will', 'Will', { kinds: ['photo'] }],
  ['photos with Grace and Bill', 'Grace Bill', { kinds: ['photo'] }],
  ['ảnh Sa Pa', 'Sa Pa', { kinds: ['photo'] }],
  ['ảnh Hà Nội', 'Hà Nội', { kinds: ['photo'] }],
  ['ảnh mẹ', 'mẹ', { kinds: ['photo'] }],
  ['ảnh bà ngoại', 'bà ngoại', { kinds: ['photo'] }],
  ['ảnh cưới', 'cưới', { kinds: ['photo'] }],
  ['cầu vồng', 'cầu vồng', {}],
  ['tất cả ảnh chụp trong điện thoại', '', { kinds: ['photo'] }],
  // Alone, a month is no person.
  ['August', '', { months: [8] }],
  ['may', '', { months: [5] }],
])('“%s”', (q, text, filters, window?: string, count: number | null = null) => {
  // The windows are taken out so that the other filters can be compared exactly: one filter too
  // many fails the row. The other fields of the answer are compared loosely, so `primary` or
  // `broad` may be there unmentioned.
  const { wire: { windows, ...wire } = {}, ...ask } = read(q)!;
  expect({ ...ask, wire, windows: windows?.map((one) => days(one)) }).toMatchObject({ text, count });
  expect(wire).toEqual(filters);
  // Without an expected window, this compares with undefined, not with an empty list.
  expect(windows?.map((one) => days(one))).toEqual(window && [window]);
});

test('a stretch of time begins and ends by the clock of the device', () => {
  const [window] = read('photos from yesterday', NOW, HANOI)!.wire.windows!;
  // At `NOW` it is 17:00 on July 15 in Hanoi. Yesterday is July 14 there, and its midnight is
  // seven hours earlier by UTC, on the 13th.
  expect(new Date(window![0]).toISOString()).toBe('2026-07-13T17:00:00.000Z');
  // Clocks went forward at 01:00 UTC.
  const berlin = (at: number) => (at < Date.parse('2026-03-29T01:00Z') ? 60 : 120);
  // Midnight still lies before the change, so one hour is taken off and the instant falls on the
  // day before.
  expect(new Date(instantOf(Date.parse('2026-03-29T00:00Z'), berlin)).toISOString()).toMatch(
    /^2026-03-28T23:00/,
  );
  // Four o'clock lies behind the change, so two hours are taken off: 04:00 on the wall is 02:00
  // UTC.
  expect(new Date(instantOf(Date.parse('2026-03-29T04:00Z'), berlin)).toISOString()).toMatch(
    /^2026-03-29T02:00/,
  );
});

test('a month without a year is the last one, if anything is from it', () => {
  const preferred = (q: string) => read(q, NOW, HANOI)!.primary.map((one) => days(one, HANOI));
  // May 2026 is over, so it is the last one. September 2026 hasn't come yet, which leaves 2025.
  // With a year in the ask there is nothing to prefer.
  expect(preferred('screenshots from May')).toEqual(['2026-05-01 2026-05-31']);
  expect(preferred('photos from September')).toEqual(['2025-09-01 2025-09-30']);
  expect(preferred('photos from May 2024')).toEqual([]);
});

test('a holiday without a year is that of each past year, and never one to come', () => {
  const { occasion, text } = read('christmas photos')!;
  expect(text).toBe('christmas photos');
  // The first entry is the latest Christmas that has passed, that of 2025. The pattern leaves the
  // last digit of the closing day open. A year in the ask makes it an ordinary time, with no
  // occasion.
  expect(occasion).toHaveLength(OCCASION_YEARS);
  expect(days(occasion![0]!)).toMatch(/^2025-12-23 2025-12-2/);
  expect(read('christmas 2024')!.occasion).toBeUndefined();
});

test('nothing but small words is no ask, and “photos” is no whole one', () => {
  expect(read('the')).toBeNull();
  // The kind alone makes it an ask, but without a word, count, time, length or order it is marked
  // as broad.
  expect(read('photos')).toMatchObject({ text: '', broad: true });
});

test('a language joins when it knows a word of the filters', () => {
  // English and Vietnamese take part even if the app's language is an unknown one. German joins
  // below through the consumed word "sommer", though "beach" is all that was typed.
  expect(askLanguages('beach', [], 'xx')).toEqual(expect.arrayContaining(['en', 'vi']));
  expect(askLanguages('beach', ['sommer'], 'en')).toContain('de');
});

test.each([
  ['beach', ['video'], [2023, 2024], [7, 5], 'beach videos 2024 2023 in may july'],
  ['', ['screenshot'], [], [1], 'screenshots january'],
  ['', ['photo'], [2020], [], '2020'],
] as const)('the words of a cell', (text, kinds, ys, ms, words) => {
  // In the first row, years come out newest first and months in calendar order, though they were
  // passed the other way round. The kind "photo" adds no word, so the last row is just its year.
  // The kinds are copied because the table's tuples are read-only.
  expect(cellText({ text, wire: { kinds: [...kinds] } }, { ys, ms })).toBe(words);
});
