/*
 * Checks two ways of bringing the edits of two sides together: as one splice that finds its place
 * by its surroundings, and word by word. The splice tests follow the path of an edit: it is
 * computed from two texts, moved into a third, and refused where its place is uncertain;
 * mergeLocalTyping then takes these steps in one call. The merge tables give the base, both later
 * texts and the result, null standing for a refusal. The last test makes up its edits from a
 * seeded generator, so a failing seed can be run again.
 */
import { describe, expect, test } from 'vitest';
import {
  computeMinimalEdit,
  deletesUnseenText,
  mergeLocalTyping,
  occurrences,
  rebaseEdit,
} from './text-merge.ts';
import { mergeWordEdit, mergeWords } from './text-merge-words.ts';

/** A text with one change in it: `the {cat|big cat} sat` was "the cat sat" and became "the big cat sat". */
function change(marked: string): [before: string, after: string] {
  // The callback gets the whole match first and then the groups, so 1 picks what stands before the
  // bar and 2 what stands behind it.
  const side = (which: number) => marked.replace(/\{([^|}]*)\|([^}]*)\}/g, (...parts) => parts[which]);
  return [side(1), side(2)];
}

describe('computeMinimalEdit', () => {
  test.each([
    ['ab{|X}c', { index: 2, deleteCount: 0, insert: 'X' }],
    ['a{bb|b}c', { index: 2, deleteCount: 1, insert: '' }],
    ['{|new }text', { index: 0, deleteCount: 0, insert: 'new ' }],
    // Two faces share their first half; a letter and a face share their second one.
    ['a{😀|😁}b', { index: 1, deleteCount: 2, insert: '😁' }],
    ['a{\u{1F600}|\u{2F600}}b', { index: 1, deleteCount: 2, insert: '\u{2F600}' }],
  ])('%s', (marked, splice) => {
    // The common start is taken before the common end. That is why "abbc" to "abc" removes the
    // second b, at index 2, and not the first.
    expect(computeMinimalEdit(...change(marked))).toEqual(splice);
  });

  test('equal texts need none', () => {
    expect(computeMinimalEdit('same', 'same')).toBeNull();
  });
});

describe('rebaseEdit', () => {
  // With 26 letters, surroundings of 12 and of 24 units both stand twice in the target. The next
  // length, 48, is cut off at the start of the base and so takes in the "1", which only the second
  // copy has in front of it.
  const long = 'abcdefghijklmnopqrstuvwxyz';
  // What it is about, the text the edit was made on, the text after it, the text by now, and the edit's result there.
  test.each<[string, string, string, string, string | null]>([
    ['unchanged text', 'one two', 'one X two', 'one two', 'one X two'],
    ['at the very start', 'one two', 'X one two', 'one two three', 'X one two three'],
    ['at the very end', 'one two', 'one two X', 'zero one two', 'zero one two X'],
    ['into an empty text', '', 'X', 'one', null],
    ['left side gone, right side there', 'aaa one', 'aaa X one', 'bbb one', 'bbb X one'],
    [
      'twelve characters stand twice, twenty-four once',
      `1${long}|`,
      `1${long}X|`,
      `2${long}! 1${long}!`,
      `2${long}! 1${long}X!`,
    ],
    [
      'surroundings repeated too often',
      'ab'.repeat(400),
      `${'ab'.repeat(200)}X${'ab'.repeat(200)}`,
      'ab'.repeat(500),
      null,
    ],
  ])('%s', (_name, base, edited, target, expected) => {
    // Null would mean equal texts, and in each row the edited text differs from its base.
    const edit = computeMinimalEdit(base, edited)!;
    const there = rebaseEdit(base, target, edit);
    // A refused edit stays null here instead of becoming a text, so the rows can expect null
    // itself.
    const applied =
      there && target.slice(0, there.index) + there.insert + target.slice(there.index + there.deleteCount);
    expect(applied).toBe(expected);
  });

  test('refuses an edit that lies outside its text', () => {
    // The target must differ from the base: for equal texts the edit comes back before its range
    // is looked at. Here 2 + 5 goes beyond the three units of "abc".
    expect(rebaseEdit('abc', 'abcd', { index: 2, deleteCount: 5, insert: '' })).toBeNull();
    expect(rebaseEdit('abc', 'abcd', { index: -1, deleteCount: 0, insert: 'x' })).toBeNull();
  });
});

test('an edit may only delete what its author saw', () => {
  const edit = { index: 0, deleteCount: 3, insert: '' };
  expect(deletesUnseenText('abc', 'xyz', edit, edit)).toBe(true);
  expect(deletesUnseenText('abc', 'abc', edit, edit)).toBe(false);
  // A splice that deletes nothing passes without a comparison, though "xyz" isn't what the author
  // saw.
  expect(deletesUnseenText('abc', 'xyz', edit, { ...edit, deleteCount: 0 })).toBe(false);
});

test('occurrences overlap and stop at the limit', () => {
  // "aa" starts at five places in six letters, since the search goes on one unit behind each find;
  // the default limit ends it after three.
  expect(occurrences('aaaaaa', 'aa')).toEqual([0, 1, 2]);
  expect(occurrences('aaaaaa', 'aa', 9)).toEqual([0, 1, 2, 3, 4]);
  expect(occurrences('abc', '')).toEqual([]);
});

describe('mergeLocalTyping', () => {
  test.each([
    [
      'both typed, apart',
      'the cat sat on the mat',
      'the big cat sat on the mat',
      'the cat sat on the red mat',
      'the big cat sat on the red mat',
    ],
    ['only one typed', 'one', 'one', 'two', 'two'],
    ['only the other typed', 'one', 'two', 'one', 'two'],
    ['the words to delete have changed', 'say hello now', 'say now', 'say goodbye now', null],
  ])('%s', (_name, base, local, remote, merged) => {
    // In the last row the removed "hello " is part of what is searched for, on the left as on the
    // right. It isn't in the remote text, so the edit finds no place at all.
    expect(mergeLocalTyping(base, local, remote)).toBe(merged);
  });
});

describe('mergeWordEdit', () => {
  test.each([
    // The letters that changed stand in both texts, but in another word.
    ['never cuts a word', '<p>w25 w26', '<p>w29 w25 w34 w26', '<p>w25 t35 w26', '<p>w29 w25 w34 t35 w26'],
    ['lets a word grow', 'the cat sat', 'the cats sat', 'then the cat sat', 'then the cats sat'],
    ['but not into another', 'the cat', 'the cats', 'the catalogue', null],
    ['nor puts one into a word that others go on with', 'the cat', 'the cat sat ', 'the catalogue', null],
    [
      'needs no spaces where people use none',
      '我們在這裡',
      '我們都在這裡',
      '今天我們在這裡',
      '今天我們都在這裡',
    ],
  ])('%s', (_name, base, local, remote, merged) => {
    expect(mergeWordEdit(base, local, remote)).toBe(merged);
  });
});

describe('mergeWords', () => {
  test.each([
    ['at the same place', 'a c', 'a mine c', 'a theirs c', 'a theirs mine c'],
    ['the same word', 'a c', 'a b c', 'a b c', 'a b c'],
    ['one word replaced by both', 'a b c', 'a mine c', 'a theirs c', 'a theirs mine c'],
    ['other digits of one time', 'at 10:00', 'at 11:00', 'at 10:30', 'at 10:30 11:00'],
    ['inside what the other deleted', 'a b c d', 'a b mine c d', 'a d', 'a mine d'],
    [
      'repeated text',
      'ab '.repeat(400),
      `${'ab '.repeat(200)}X ${'ab '.repeat(200)}`,
      `Y ${'ab '.repeat(400)}`,
      `Y ${'ab '.repeat(200)}X ${'ab '.repeat(200)}`,
    ],
    ['unspaced writing', '我們在這裡', '我們都在這裡', '我們在這裡了', '我們都在這裡了'],
  ])('%s', (_name, base, local, remote, merged) => {
    // Runs of spaces count as one, so the rows settle the words and their order, not the width of
    // the gaps.
    expect(mergeWords(base, local, remote)?.replace(/ +/g, ' ')).toBe(merged);
  });

  test.each([
    ['in a word', 'one two', 'one tw|o', 'one two and', 'one tw|o and'],
    ['in a word that has gone', 'a b c', 'a b| c', 'a c', 'a| c'],
    ['alone', 'a b', 'a | b', 'x a b', 'x a | b'],
  ])('a mark stays %s', (_where, base, local, remote, merged) => {
    // The bar keeps the rows readable. The merge gets a control character in its place, which is
    // neither a letter nor a space.
    const marked = (text: string) => text.replace('|', '\u0090');
    expect(mergeWords(base, marked(local), remote)).toBe(marked(merged));
  });

  test('what one side has of the other stands once', () => {
    expect(mergeWords('a c', 'a my own c', 'a my other c', true)).toBe('a my other own c');
    // Without the last argument both insertions stay whole, the remote one in front, and "my"
    // stands twice.
    expect(mergeWords('a c', 'a my own c', 'a my other c')).toBe('a my other my own c');
  });

  test('every word of both sides stands once, whatever they do', () => {
    for (let seed = 1; seed <= 400; seed++) {
      const random = seeded(seed);
      // Each word is there once, and the two sides add names with other first letters, so a word
      // that is doubled or lost can be told by its name.
      const base = Array.from({ length: 1 + random(40) }, (_, i) => `w${i}`);
      const [local, localGone] = edited(base, 'l', random);
      const [remote, remoteGone] = edited(base, 'r', random);
      const merged = (mergeWords(base.join(' '), local.join(' '), remote.join(' ')) ?? '')
        .split(/\s+/)
        .filter(Boolean);
      // A word that either side took away must be gone, even if the other kept it. The set folds
      // the copies from the three lists into one, while the merged list keeps its doubles and
      // would fail with them.
      const expected = new Set(
        [...base, ...local, ...remote].filter((word) => !localGone.has(word) && !remoteGone.has(word)),
      );
      expect([...merged].sort(), `seed ${seed}`).toEqual([...expected].sort());
    }
  });
});

function edited(words: string[], name: string, random: (below: number) => number): [string[], Set<string>] {
  const now = [...words];
  const gone = new Set<string>();
  // The bound is drawn anew before each round. The first round runs whatever is drawn, and there
  // are at most eight.
  for (let i = 0; i < 1 + random(8); i++) {
    const at = random(now.length + 1);
    // Two times out of three, up to two words go, among them perhaps some that this side put in
    // earlier. The new word then takes their place.
    if (random(3) && now.length) for (const word of now.splice(at, random(3))) gone.add(word);
    now.splice(at, 0, `${name}${i}`);
    gone.delete(`${name}${i}`);
  }
  return [now, gone];
}

/** Whole numbers below a bound, the same for the same seed. */
function seeded(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // The product can be negative as a signed number; the shift makes it unsigned, so the fraction
    // stays from 0 to below 1. Seed 1 gives 1015568748 first, about 0.236 of the range, and so 9
    // for a bound of 40.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}
