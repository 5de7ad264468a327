/*
 * Checks that folding brings text into a plain form of the same length, and that patterns made
 * from lists of words find the right stretches of a text. The patterns are judged by what they
 * match, not by their source, so they may be built otherwise as long as the matches stay.
 */
import { expect, test } from 'vitest';
import { CHAR_MAP, foldLatinSpecials } from './character-map.ts';
import { fold } from './fold.ts';
import { alternation, phraseRe, pluralOf, wordsRe } from './phrase-patterns.ts';

test.each([
  ['ABC-Éé', 'abc-ee'],
  ['Đà Nẵng', 'da nang'],
  ['İ ẞ ß й ё', 'i ß ß и е'],
  ['한글 😀 À', '한글 😀 a'],
  [null, ''],
])('%s folds to %s', (text, folded) => {
  expect(fold(text)).toBe(folded);
});

// Equal length lets an offset found in the folded text be used in the text itself. So "ß" has to
// stay one letter here, though CHAR_MAP spells it "ss".
test('a folded text is as long as the text, for every character', () => {
  for (let start = 0; start < 0xd800; start += 4096) {
    const text = String.fromCharCode(...Array.from({ length: 4096 }, (_, at) => start + at));
    expect(fold(text)).toHaveLength(text.length);
  }
});

/**
 * The rule is kept under the lexicon's id, so another lexicon in these tests needs an id of its
 * own.
 */
const plural = pluralOf({ id: 'test', boundary: 'word', plural: { endings: ['s', 'es'], not: ['Tax'] } });

// "taxes" isn't found because "tax" is barred from endings and the word boundary rejects the rest.
// "請求書" is found inside a longer word, since scripts written without spaces get no boundaries.
test.each([
  [phraseRe(['Due date']), 'due-date duedate overdue date', ['due-date', 'duedate']],
  [phraseRe(['e-mail', ' ', 'mail']), 'e.mail mails mail', ['e.mail', 'mail']],
  [phraseRe([]), 'anything', null],
  [wordsRe(['tax invoice', 'tax'], 'giu', plural), 'tax  invoices, taxes, tax', ['tax  invoices', 'tax']],
  [wordsRe(['a.b'], 'giu', plural), 'acb a.bs', ['a.bs']],
  [wordsRe(['bill'], 'giu', plural, new Set(['bill'])), 'bills bill', ['bill']],
  [alternation(['Über uns', '請求書'])!, 'xuber uns; uber  uns; 新請求書類', ['uber  uns', '請求書']],
])('%s in "%s"', (pattern, text, found) => {
  // Without a match the result is null, which must not be spread.
  const matches = text.match(pattern);
  expect(matches && [...matches]).toEqual(found);
});

// The endings given here are ignored because the boundary is "suffix", not "word".
test('a lexicon without plural endings has no rule, and blank terms no pattern', () => {
  expect(pluralOf({ id: 'none', boundary: 'suffix', plural: { endings: ['s'] } })).toBeUndefined();
  expect(alternation([' '])).toBeNull();
});

// Only letters such as "Ł" and "Œ" are replaced here; "ó" and "ź" keep their accents.
test('digits and letters that stay whole have plain forms', () => {
  expect([...'٤２৯ß'].map((character) => CHAR_MAP.get(character))).toEqual(['4', '2', '9', 'ss']);
  expect(foldLatinSpecials('Łódź, Œuvre')).toBe('lódź, oeuvre');
});
