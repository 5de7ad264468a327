/*
 * Checks the offset that endOfChange gives for the end of a change: first for fixed pairs of
 * texts, then with a caret, then on random lists of pieces. In the tables a bar parts the pieces,
 * and the third column spells the later text up to the expected end, so that its length is the
 * offset.
 */
import { expect, test } from 'vitest';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { endOfChange } from './text-pieces.ts';

test.each([
  ['Title|The cat|The dog', 'Title|The dog', 'Title'],
  ['Title|The dog', 'Title|The cat|The dog', 'TitleThe cat'],
  ['Title, two|The dog', 'Title|The dog', 'Title'],
  ['Tents are|The dog', 'T|The dog', 'T'],
  ['one| two', 'one two', null],
  ['Sun.|\n|Rain.|\n|Wind.|End', 'Rain.|\n|Wind.|Sun.|\n|End', 'Rain.\nWind.Sun.'],
  ['Rain.|\n|Wind.|Sun.|\n|End', 'Sun.|\n|Rain.|\n|Wind.|End', 'Sun.'],
])('where %s has become %s, the change ends behind %s', (before, now, upTo) => {
  // A null in the table means equal texts: "one| two" and "one two" differ in their pieces but not
  // once joined.
  expect(endOfChange(before.split('|'), now.split('|'))).toBe(upTo?.length ?? null);
});

test.each([
  ['Two pretty ^people', 'Two people', 'Two '],
  ['Two ^people', 'Two pretty people', 'Two pretty '],
  ['One|Two a ^a a', 'One|Two a a', 'OneTwo '],
  ['Fresh fish today\u00A0^', 'Fresh fish\u00A0', 'Fresh fish '],
  // It stands elsewhere.
  ['Two pretty peop^le', 'Two people', 'Two p'],
  ['Two cats ^sit', 'Two dogs sit', 'Two dog'],
  ['O^ne|Two pretty people', 'One|Two people', 'OneTwo p'],
])('where %s with its caret has become %s, the change ends behind %s', (before, now, upTo) => {
  // The caret counts in the joined text, so the bar goes first. One bar is taken out, which is
  // enough for rows with at most one.
  const caret = before.replace('|', '').indexOf('^');
  expect(endOfChange(before.replace('^', '').split('|'), now.split('|'), caret)).toBe(upTo.length);
});

test('what stands behind a change has stood there before', () => {
  for (const seed of seedsToPlay(5000)) {
    const below = randomFrom(seed);
    const piece = () => Array.from({ length: below(4) }, () => 'ab'[below(2)]).join('');
    const before = Array.from({ length: below(8) }, piece);
    const now = [...before];
    now.splice(below(now.length + 1), below(3), ...Array.from({ length: below(3) }, piece));
    const end = endOfChange(before, now);
    const [was, is] = [before.join(''), now.join('')];
    const told = `${JSON.stringify([before, now])}\n${toldAgainBy(seed)}`;
    // Null must mean equal texts; otherwise what follows the end must have closed the earlier
    // text, too.
    if (end === null) expect(was, told).toBe(is);
    else expect(was.endsWith(is.slice(end)), told).toBe(true);
  }
});
