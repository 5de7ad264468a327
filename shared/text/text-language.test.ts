import { expect, test } from 'vitest';
import { detectTextLanguage, languageName, normalizeLocale } from './text-language.ts';

test.each([
  ['これは短い文です。漢字もある。', 'ja'],
  ['这是一个关于春天的短文', 'zh'],
  ['Это короткий текст о весне', 'ru'],
  ['Các bạn ơi', 'vi'],
  ['The harbour is quiet in the morning, and the boats that came in at night are still asleep.', 'en'],
  ['Der Hafen ist am Morgen still, und die Boote schlafen noch, weil sie in der Nacht gekommen sind.', 'de'],
  ['Il porto è tranquillo la mattina e le barche che sono arrivate di notte dormono ancora con la luna.', 'it'],
  ['Two words', undefined],
  [
    'Lorem ipsum dolor sit amet consectetur adipiscing elit sed eiusmod tempor incididunt labore dolore',
    undefined,
  ],
])('%s', (text, code) => {
  expect(detectTextLanguage(text)).toBe(code);
});

test.each([
  ['zh-HK', 'zh'],
  ['zh-Hant', 'zh-tw'],
  ['nn-NO', 'nb'],
  ['yue-Hant', 'yue'],
  ['pt-BR', 'pt'],
  [' ', ''],
  [null, ''],
])('the tag %s', (tag, code) => {
  expect(normalizeLocale(tag)).toBe(code);
});

test('languages have names', () => {
  expect([languageName('de'), languageName('zh-tw'), languageName('?')]).toEqual([
    'German',
    'Traditional Chinese',
    '?',
  ]);
});
