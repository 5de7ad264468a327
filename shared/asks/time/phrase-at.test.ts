/*
 * Follows the words of an ask through the first steps of reading a time: cut into tokens, brought
 * into canonical form, and matched as a phrase. The time zone helpers are checked apart from that,
 * with offsets in minutes east of UTC.
 */
import { expect, test } from 'vitest';
import { canonical } from './canonical.ts';
import { phraseAt } from './phrase-at.ts';
import { askTokens } from './tokens.ts';
import { zoneFormat, zoneTzMin } from './zones.ts';

/**
 * A leading '~' shows that a token was marked rough, as "Mayish" is.
 */
const words = (text: string): string =>
  canonical(askTokens(text))
    .map(({ f, rough }) => (rough ? '~' : '') + f)
    .join(' ');

test.each([
  ['last weeks photos', 'last week photos'],
  ["yesterday's photos", 'yesterday photos'],
  ['yesterdays photos', 'yesterday photos'],
  ['three weeks', 'three weeks'],
  ["April's photos", 'aprils photos'],
  ['Mayish', '~may'],
  ['summer-ish', '~summer'],
  ['photos de l’été', 'photos de ete'],
  ['fotos de Navidad', 'fotos de christmas'],
  ['lsat week', 'last week'],
  ['recipts from janurary', 'recipts from january'],
  ['septiembre', 'septiembre'],
  ['3 jours', '3 jours'],
  ['٢٠٢٤', '2024'],
])('%s becomes %s', (text, known) => {
  expect(words(text)).toBe(known);
});

test('the phrase that covers most words is found, and short words count in their own language', () => {
  const at = (text: string, langs: string[] = []) => phraseAt(askTokens(text), 0, () => langs);
  expect(at('3 weeks back photos')).toMatchObject({ tag: 'ago', len: 3, n: 3, unit: 'week' });
  expect(at('vor 2 Jahren')).toMatchObject({ tag: 'ago.year', lang: 'de', len: 3, n: 2 });
  expect(at('3日前の写真')).toMatchObject({ len: 1, n: 3 });
  // "Mai" is tomorrow only when Vietnamese is among the languages given.
  expect(at('mai photos')).toBeUndefined();
  expect(at('mai photos', ['vi'])).toMatchObject({ tag: 'tomorrow' });
  // "Tôi" is "I" and only "tối" is evening, though both fold to the same letters.
  expect(at('tôi nay', ['vi'])).toBeUndefined();
});

test('a time zone tells its offset, and unknown ones are remembered as such', () => {
  expect(zoneTzMin(Date.UTC(2026, 6, 1), 'Asia/Ho_Chi_Minh')).toBe(420);
  // Months count from 0 in Date.UTC, so these are January and July, on either side of the change
  // to summer time.
  expect([Date.UTC(2026, 0, 1), Date.UTC(2026, 6, 1)].map((at) => zoneTzMin(at, 'America/New_York'))).toEqual([
    -300, -240,
  ]);
  expect(zoneTzMin(Date.UTC(2026, 0, 1), 'Nowhere/Land')).toBeUndefined();
  expect(zoneTzMin(Number.NaN, 'Asia/Tokyo')).toBeUndefined();
  // toBe compares identity, so the second call has to return the same object.
  expect(zoneFormat('Asia/Tokyo')).toBe(zoneFormat('Asia/Tokyo'));
});
