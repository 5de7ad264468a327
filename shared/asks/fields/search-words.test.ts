/*
 * Checks how the words of asking are told from the words of the thing asked for: the kind of value
 * a phrase names, the text to search files by, and the content words. The last test bounds the
 * time for long runs of spaces, signs and phrases.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { contentWords, englishHead, fileSearchWords, ownLanguageWords } from './search-words.ts';

test.each([
  ['amount due', 'amount'],
  ['rent q3', 'amount'],
  ['invoice total 2024', 'amount'],
  ['due dates', 'date'],
  ['date of birth', 'date'],
  ['account number on the lease', 'number'],
  ['passport copy', undefined],
  ['lease', undefined],
])('"%s" names a value: %s', (phrase, head) => {
  expect(englishHead(phrase)).toBe(head);
});

test.each([
  ['Hey, can you please send me the signed lease?', 'the signed lease'],
  ['¿me puedes mandar la factura?', 'la factura'],
  ['gửi cho mình hóa đơn tháng 9', 'hóa đơn tháng 9'],
  ['send me', 'send me'],
  ['find find find find x.', 'find x'],
  [null, ''],
])('%s is searched by "%s"', (typed, words) => {
  // At most three leading phrases are removed, hence the "find" that is left of four.
  expect(fileSearchWords(typed)).toBe(words);
});

test('content words are what is left without asking', () => {
  // "12" is dropped as a number of one or two digits, while "2024" stays.
  expect(contentWords("what is Acme's total for the lease 12 2024 lease", { dropTriggers: true })).toEqual([
    'acme',
    'lease',
    '2024',
  ]);
  expect(contentWords('Bảo hiểm ô tô')).toEqual(['bao', 'hiem', 'oto']);
  expect([...ownLanguageWords('cuál es el número de cuenta de Acme')]).not.toContain('acme');
  expect(ownLanguageWords('can you send me the lease')).toContain('send');
});

test('long spaces and signs take no time', () => {
  const began = workedMs();
  // The "x" at both ends keeps trimming from shortening the run.
  for (const piece of [' ', '?', '. ', 'a ', 'send me ']) {
    const text = `x${piece.repeat(100_000 / piece.length)}x`;
    fileSearchWords(text);
    contentWords(text);
    englishHead(text.slice(0, 2000));
  }
  expect(workedMs() - began).toBeLessThan(3000);
});
