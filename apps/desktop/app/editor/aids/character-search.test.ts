/*
 * Checks the search for characters, by words, by number and by the character itself, and which
 * kind a file has by its path.
 */
import { expect, test } from 'vitest';
import { type NamedCharacter, searchChars } from './character-search.ts';
import { fileKindOf } from './file-kind.ts';

/**
 * The right arrow is in both categories, to show that it is found once, in its first place.
 */
const categories: { chars: NamedCharacter[] }[] = [
  {
    chars: [
      ['é', 'e acute'],
      ['→', 'arrow right'],
    ],
  },
  {
    chars: [
      ['→', 'math arrow'],
      ['↔', 'Arrow both ways'],
      ['😀', 'smile'],
    ],
  },
];

// "e9" finds nothing because a number needs four to six digits; "cut" finds é inside "acute".
test.each([
  ['00e9', 'é'],
  ['U+00E9', 'é'],
  ['e9', ''],
  ['arrow', '→↔'],
  ['cut', 'é'],
  ['1f600', '😀'],
  ['↔', '↔'],
  ['   ', ''],
])('"%s" finds "%s"', (query, found) => {
  expect(
    searchChars(categories, query)
      .map(([character]) => character)
      .join(''),
  ).toBe(found);
});

test('a long list is cut', () => {
  const chars = Array.from(
    { length: 200 },
    (_, i): NamedCharacter => [String.fromCodePoint(0x4e00 + i), 'sign'],
  );
  // All 200 match, and the search stops at its limit of 120.
  expect(searchChars([{ chars }], 'sign')).toHaveLength(120);
});

// Only the last ending of the last segment counts: a dot in a folder's name gives no kind.
test.each([
  ['a/b/Photo.JPEG', 'image'],
  ['a/index.htm', 'page'],
  ['a/data.tar.gz', 'file'],
  ['a.pdf/readme', 'file'],
  ['a/film.mov', 'video'],
  ['a/list.tsv', 'sheet'],
])('%s is a %s', (path, kind) => expect(fileKindOf(path)).toBe(kind));
