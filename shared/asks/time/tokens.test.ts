/*
 * Runs typed asks through askTokens and compares the tokens in a compact notation, so that one
 * string per case covers each raw word with its mark, rough and sep flags. The other tests look at
 * the folded forms, and at the phrase tables that localeVocab builds at its first call and then
 * keeps.
 */
import { expect, test } from 'vitest';
import { askTokens } from './tokens.ts';
import { localeMonth, localeVocab } from './vocabulary.ts';

// Tokens are written as typed, with "*" before one that has a currency sign, "~" before a rough one, and "," after one
// that a separator follows.
const written = (text: string): string =>
  askTokens(text)
    .map(({ raw, mark, rough, sep }) => (mark ? '*' : '') + (rough ? '~' : '') + raw + (sep ? ',' : ''))
    .join(' ');

test.each([
  ["'90s photos", '1990s photos'],
  ["summer of '19", 'summer of 2019'],
  ['Q3-2025 and 2024/q1', 'Q3 2025 and 2024 q1'],
  ['2019-2021', '2019 to 2021'],
  ['2024-05-01', '2024-05-01'],
  ['3 – 5 May', '3-5 May'],
  ['3rd - 5 may', '3rd-5 may'],
  ['2019ish 1990s-ish', '2019 1990s'],
  ['mar-may reports, march2024', 'mar to may reports, march 2024'],
  ['mid-March mid-size', 'mid March mid-size'],
  ['photos mi-mars', 'photos mi mars'],
  ['pre-2020 stuff', 'pre 2020 stuff'],
  ['$500 ~3 weeks ago', '*500 ~3 weeks ago'],
  [', receipts, 2024', 'receipts, 2024'],
  ["Dr. Smith's (lease)", "Dr Smith's, lease,"],
  ['2024年3月5日の写真', '2024年 3月 5日 の写真'],
  ['2024년3월 사진', '2024년 3월 사진'],
])('%s', (text, tokens) => {
  expect(written(text)).toBe(tokens);
});

test('tokens are compared without accents, dots and apostrophes', () => {
  // The word pattern lets dots and apostrophes stand inside a word, so "Dr.O’Neill's" is one
  // token, and tokenFold then drops them.
  expect(askTokens("Hoá đơn Dr.O’Neill's").map(({ f }) => f)).toEqual(['hoa', 'don', 'droneills']);
  expect(askTokens(null)).toEqual([]);
});

test('the time phrases of all languages are at hand by their first word', () => {
  const { first, numFirst, words, parts, around } = localeVocab();
  expect(first.get('last')?.map(({ tag }) => tag)).toContain('lastYear');
  // Several phrases may share a first word, so this one is found by its second.
  expect(first.get('nam')?.find(({ words: [, second] }) => second === 'ngoai')).toMatchObject({
    lang: 'vi',
    tag: 'lastYear',
  });
  // A phrase that begins with a slot has no first word to look up, so it is kept in numFirst.
  expect(numFirst.map(({ words: phrase }) => phrase.join(' '))).toContain('{n} tuan truoc');
  expect(parts.get('cuoi')?.[0]).toMatchObject({ part: 'late', lang: 'vi' });
  expect(around.has('vao khoang')).toBe(true);
  expect(words.get('en')?.ofSet.has('of')).toBe(true);
  expect([...localeMonth('march')]).toEqual(['en']);
});
