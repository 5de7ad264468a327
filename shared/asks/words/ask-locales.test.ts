/*
 * Checks how the languages of an ask are found, and the word evidence behind it. The first tests
 * go through askLocales with the real lexicons; the others mostly ask the helpers directly about a
 * small German lexicon made here, so that their results don't hang on the real word lists.
 */
import { expect, test } from 'vitest';
import { askLocales } from './ask-locales.ts';
import { accentedKindWord, kindEvidence, kindForm } from './kind-evidence.ts';
import { lexiconOf } from './lexicon.ts';
import { EN, VI } from './lexicons.ts';
import { englishWord, rawVocab, strongVocab } from './vocabulary.ts';

test.each([
  ['send me the signed lease from march', 'en'],
  ['invoices from last quarter', 'en'],
  ['gửi mình hóa đơn tháng trước', 'vi'],
  ['gui cho toi hop dong thue nha nam ngoai', 'vi'],
  ['hóa đơn', 'vi'],
  ['file excel lương tháng 3', 'vi'],
  ['ảnh', 'vi'],
  ['ho so benh an cua me', 'vi'],
  ['can tim hit the pen', 'en'],
  ['2024', ''],
  ['', ''],
])('%s', (text, locales) => {
  // Only the likeliest language is compared; others may follow it.
  expect(askLocales(text)[0] ?? '').toBe(locales);
});

test('an answer belongs to the caller, and only the beginning of a long text is read', () => {
  const text = 'the newest lease please '.repeat(200);
  askLocales(text).push('xx');
  // The first 2000 characters equal those of the call before, so this answer comes from the cache:
  // a "xx" pushed into a shared array would show up here. The Vietnamese words lie behind the
  // limit.
  expect(askLocales(`${text.slice(0, 2000)}hóa đơn tháng trước`)).toEqual(['en']);
});

const german = lexiconOf({
  id: 'test-de',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 'en|s' },
  compounds: true,
  english: 'video',
  kinds: { doc: 'Rechnung', photo: 'Foto|Präsentation der Bilder', video: 'Video' },
  months: ';;März;;Mai',
  filler: 'mal',
});

test('a word for a kind is known by itself, by its ending and at the end of a longer one', () => {
  // "rechnungen" has a plural ending and "stromrechnung" ends in the kind's word; in
  // "rechnungsnummer" that word only stands in front, which is not enough.
  expect(
    ['rechnung', 'rechnungen', 'stromrechnung', 'rechnungsnummer'].map((word) => kindForm(german, word)),
  ).toEqual(['as-is', 'rule', 'rule', undefined]);
  expect([accentedKindWord(german, 'Präsentation'), accentedKindWord(german, 'Prasentation')]).toEqual([
    true,
    false,
  ]);
});

test('words that English has, too, are no evidence of another language', () => {
  // The lexicon lists "video" both as a kind and as English, and the latter decides.
  expect(kindEvidence(german, ['video'], ['video'], false)).toEqual({ words: 0, kindWords: new Set() });
  expect(kindEvidence(german, ['rechnungen'], ['Rechnungen'], false)).toEqual({
    words: 1,
    kindWords: new Set(['rechnungen']),
  });
});

test('short names of months are no evidence, short fillers are', () => {
  // "mai" and "mal" are equally long, so it is being a month that rules the first one out.
  expect(['mai', 'marz', 'mal'].map((word) => rawVocab(german).has(word))).toEqual([false, true, true]);
  expect(strongVocab(EN).has('signed')).toBe(true);
  expect(rawVocab(VI).has('thang')).toBe(true);
});

test('the names of values are English words, and single letters are those of every language', () => {
  expect(['mileage', 'warranty', 'lease', 'a', 'hợp'].map(englishWord)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});
