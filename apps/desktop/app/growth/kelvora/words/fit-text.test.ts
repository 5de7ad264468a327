/*
 * Checks how a text is cut to fit: into pieces, into a lead and a rest, and down to a few words.
 * Most of the texts are built from numbered words, so a piece can be judged by its length and a
 * lost word would show. Fixed cases pin where the cuts fall, and a long run of generated texts
 * checks that nothing goes missing.
 */
import { expect, test } from 'vitest';
import { clamp } from './clamp.ts';
import { chunk, leadAndRest, wordsOf } from './fit-text.ts';

/** "5 ( 3 )" stands for five words, a bracket that opens, and so on. */
function words(notation: string): string {
  // The count runs on through the whole text: "5 ( 3 )" becomes "w1 w2 w3 w4 w5 (w6 w7 w8)".
  let count = 0;
  return notation
    .replace(/\d+/g, (n) => Array.from({ length: Number(n) }, () => `w${++count}`).join(' '))
    .replaceAll('( ', '(')
    .replace(/ (?=[),.;:!])/g, '');
}

test.each([
  ['50', [21, 21, 8]],
  ['15 ( 10 ) 2', [15, 12]],
  ['( 30 ) 2', [21, 11]],
  ['10 . 5 ! 3', [10, 5, 3]],
  ['10 ; 15 , 10', [10, 15, 10]],
  ['10 , 8 , 10', [18, 10]],
  ['12 ( 6 ; 9 ) 1 : 4', [12, 16, 4]],
  ['3', [3]],
  ['', []],
])('%s words are shown in pieces of %j', (notation, lengths) => {
  expect(chunk(words(notation)).map((piece) => wordsOf(piece).length)).toEqual(lengths);
});

test('a dash opens the piece that it leads to', () => {
  const [first, second] = chunk(`${words('20')} — ${words('15')}`);
  expect([first, second?.slice(0, 4)]).toEqual([words('20'), '— w1']);
});

test('no word is lost, whatever the text and the limit', () => {
  // A fixed seed gives the same texts on each run, so a failure can be repeated.
  let seed = 7;
  const below = (limit: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  // Four of the sixteen are a plain space, which leaves some words between the marks.
  const marks = [' ', ' ', ' ', ' ', ', ', '; ', ': ', ' — ', ' – ', '. ', '? ', ' (', ') ', ' [', '] ', '\n'];
  for (let run = 0; run < 2000; run++) {
    const text = Array.from({ length: below(90) }, (_, i) => `w${i}${marks[below(marks.length)]}`).join('');
    const limit = 1 + below(25);
    // Dashes and white space count as one space on both sides, as joining the pieces does not
    // restore the original spacing.
    const plain = (one: string): string => one.replace(/[—–\s]+/g, ' ').trim();
    expect(plain(chunk(text, limit).join(' ')), JSON.stringify({ text, limit })).toBe(plain(text));
  }
});

test.each([
  ['One. Two. Three.', ['One.', 'Two.'], ['Three.']],
  ['One. “Two” (so). Three', ['One.', '“Two” (so).'], ['Three']],
  [words('50'), [words('21')], [expect.stringMatching(/^w22 .* w42$/), expect.stringMatching(/^w43 /)]],
  ['One. Two.', ['One.', 'Two.'], []],
])('%s has a lead', (text, lead, rest) => {
  expect(leadAndRest(text)).toEqual({ lead, rest });
});

test.each([
  ['a bakery for towns without one', 5, 'a bakery for towns without…'],
  ['a bakery for towns, without one', 4, 'a bakery for towns…'],
  ['It bakes. All of it is sold.', 2, 'It bakes.…'],
  ['a bakery', 2, 'a bakery'],
  [`${'a'.repeat(45)}. And so on it goes.`, 3, `${'a'.repeat(45)}.`],
  [`${'a'.repeat(30)}. And so on it goes.`, 3, `${'a'.repeat(30)}. And so…`],
  [null, 5, ''],
])('%s in %i words', (text, count, short) => {
  expect(clamp(text, count)).toBe(short);
});
