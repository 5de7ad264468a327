import { expect, test } from 'vitest';
import { vocabularyOf } from './lexicon.ts';

const kept = (words: string) =>
  vocabularyOf(words.split(' ').map((word) => ({ word, count: 1 }))).map(([word]) => word);

test('nobody is offered to swear, and decent words stay', () => {
  const decent = 'I a assist class cocktail Dickens grape butterfly isn lady shan';
  expect(kept(decent)).toEqual(decent.replace(' isn', '').split(' '));
  expect(kept('shit Damn asshole t ll didn lnteresting bitches')).toEqual([]);
});
