/*
 * Checks how private papers are told from other text, from the single building blocks up to the
 * tests of a whole kind. The first cases cover machine-read zones, running text and the finding of
 * terms. The last table runs kinds of paper through docKindTests, much as a caller would. Many
 * cases come in pairs that differ in one detail, so that a failing one points to the rule that
 * moved.
 */
import { expect, test } from 'vitest';
import { docKindTests, type PrivatePaper } from './doc-kind-tests.ts';
import { looksLikeProse } from './term-blocks.ts';
import { compile, hitsOf } from './terms.ts';
import { blurredZone, hasMrz } from './zone-lines.ts';

// The fourth and fifth cases differ in their check digits. With weights 7, 3, 1, the day 740812
// sums to 122 and so ends in 2, and 120415 sums to 49 and ends in 9. The fifth has 3 and 8 there,
// and no fillers either.
test.each([
  ['P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<\n(unreadable)', true],
  ['L898902C3OUTO7408122F1204159ZE184226B<<<<<10', true],
  ['I<UTOD231458907<<<<<<<<<<<<<<<', true],
  ['7408122F1204159UTO<<<<<<<<<<<6', true],
  ['7408123F1204158UTO00000000000X', false],
  ['P«UTOER1KSSON««ANNA«MAR1A««««««««««««««««', true],
  ['P<UTOerikSSONANNAMARIA<<<<<<<<<<<<<<<<<<<<<<', true],
  ['const list = read<<<<(ANNA);MARIA<<<<<<<<<<<', false],
  ['ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789', false],
])('a zone that machines read is known, also when it was read badly: %s', (text, isZone) => {
  expect(hasMrz(text)).toBe(isZone);
});

test('without fillers, nothing is a blurred zone', () => {
  expect([blurredZone('A1B2'.repeat(10)), blurredZone(`${'A1B2'.repeat(8)}<<<<`)]).toEqual([false, true]);
});

const words = (count: number, end = ''): string => `${'word '.repeat(count).trim()}${end}`;

// Three wordy lines of five are prose, two of five are not, two of four are. The last of these is
// joined with blank lines, so it also shows that those don't count: two of seven would be too few.
test.each([
  ['a long line of three sentences', `${words(9)}. And ${words(8)}. And ${words(8)}.`, true],
  ['three wordy lines among five', [10, 10, 10, 2, 2].map((count) => words(count)).join('\n'), true],
  ['two wordy lines among five', [10, 10, 2, 2, 2].map((count) => words(count)).join('\n'), false],
  ['two wordy lines among four', [10, 10, 2, 2].map((count) => words(count)).join('\n\n'), true],
  ['nothing', ' \n ', false],
])('running text is told from labels: %s', (_, text, isProse) => {
  expect(looksLikeProse(text)).toBe(isProse);
});

// The misread "ldentity card" is reported by its skeleton with a tilde, and the "card" inside it
// still counts by itself. "cards" gives nothing.
test('terms are found whole, the longest first, and where a picture was misread', () => {
  const vocabulary = compile('identity card|card', 'date of birth|生年月日');
  expect(
    hitsOf(vocabulary, 'ldentity card, date of\nbirth cards 生年月日').map(({ at, term }) => [at, term]),
  ).toEqual([
    [0, '~ldentlty card'],
    [9, 'card'],
    [15, 'date of\nbirth'],
    [35, '生年月日'],
  ]);
});

/** Whether any test of a kind says yes. */
test.each<[kind: PrivatePaper, text: string, isIt: boolean]>([
  ['insurance', 'Member ID 12345678\nMember since 03/04/2020', false],
  ['insurance', 'Member ID 12345678\nGroup No 55510', true],
  ['insurance', 'Mernber 1D 12345678\nMember lD 12345678', false],
  ['card', 'VISA 4242 4242 4242 4242 valid thru 09/27 ANNA BERG', false],
  ['card', 'VISA valid thru 09/27 ANNA BERG', true],
  ['card', 'DE89 4539 1488 0343 6467 credit card', false],
  ['card', 'Gift card 4539 1488 0343 6467 ANNA BERG', false],
  ['card', 'Credit card\nSignature\nSecurity code 123', true],
  ['id', '2341 2341 2346', true],
  ['id', `2341 2341 2346${' '.repeat(2000)}`, false],
  ['id', '234123412347', false],
  ['id', 'ANNA BERG\n12.08.1964\n31.10.2030\n220001293', true],
  ['id', 'ANNA BERG\n12.08.1964\n31.10.2030\nPhone 220001293', false],
  ['id', 'Name: Anna\nTown: Boston\nBorn: 01.02.41\nHired: 01.02.40\nNote: none', true],
  ['id', 'Name: Anna\nTown: Boston\nBegun: 01.02.40\nHired: 01.02.39\nNote: none', false],
])('a paper is %s or not: %s', (kind, text, isIt) => {
  // The tests are functions, and some stops at the first yes. "2341 2341 2346" is known by its
  // check digit; with 2,000 spaces behind it the text is longer than CARD_TEXT, and that scheme is
  // no longer tried.
  expect(docKindTests(text)[kind].some((says) => says())).toBe(isIt);
});
