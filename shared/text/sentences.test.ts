/*
 * Checks where a text is cut into sentences, and how these fill pieces of limited length. Each row
 * holds its own answer: a bar stands where a sentence ends, and the text under test is the row
 * without its bars.
 */
import { expect, test } from 'vitest';
import { inPieces, sentencesOf } from './sentences.ts';

test.each([
  'We meet at nine. | Bring tea!',
  'Wir treffen uns am 15. März. | Bringt Tee mit.',
  'Open from 9 a.m. to 5 p.m. on weekdays.',
  'Ask Prof. Ada Lindqvist or Dr. Okafor. | They know.',
  'See No. 7 and No. 8.',
  'The answer is no. | On Jan. 5 we go on.',
  'Siehe Abb. 3 unten. | Gen. Smith climbed Mt. Blanc.',
  'This is Anna’s. | Take yours.',
  'Мы живём на ул. Ленина. | Приходите.',
  'It began in 2025. | It ended soon.',
  '„Halt!“ rief er. | Dann lief er.',
  'Einladung zum 50. Geburtstag von J. S. Bach',
  'Vino la Sra. López. | Trajo café.',
  '我们明天见。| 带上茶！| 好吗？',
  'क्या हाल है? | सब ठीक है। | फिर मिलेंगे।',
  'Warte … nein. | Doch.',
])('%s', (marked) => {
  const text = marked.replace(/(。|！)\| /g, '$1').replaceAll('| ', '');
  expect(sentencesOf(text)).toEqual(marked.split('|').map((sentence) => sentence.trim()));
});

test('pieces hold whole sentences, or whole words, and nothing is lost', () => {
  // Joined by a blank, the first two would take 7 + 1 + 13 characters, more than 14, so they stay
  // apart.
  expect(inPieces('One is. Two are here. Three.', 14)).toEqual(['One is.', 'Two are here.', 'Three.']);
  expect(inPieces('A very long sentence without an end', 12)).toEqual([
    'A very long',
    'sentence',
    'without an',
    'end',
  ]);
  // A face takes two code units, so a cut at 3 would halve the second one. It moves back to 2.
  expect(inPieces('🙂'.repeat(5), 3).join('')).toBe('🙂'.repeat(5));
});
