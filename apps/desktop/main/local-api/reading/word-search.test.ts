/*
 * Checks, in five languages, that splitting a text, folding its words and dropping the short ones
 * leaves whole words.
 */
import { expect, test } from 'vitest';
import { folded, tellsMuch, wordsOf } from './word-search.ts';

test.each([
  ['What is our budget?', 'what our budget'],
  ['我们的预算是多少', '我们 预算 多少'],
  ['हमारा बजट कितना है', 'हमारा बजट कितना'],
  ['งบประมาณของเรา', 'งบ ประมาณ ของ เรา'],
  ['予算はいくら', '予算 いくら'],
])('of %j, the words that tell much are whole ones', (text, words) => {
  // The expected words are folded too, as folding also strips the vowel signs of the Hindi ones.
  expect(wordsOf(text).map(folded).filter(tellsMuch)).toEqual(words.split(' ').map(folded));
});
