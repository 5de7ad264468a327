// What every language must hold to, whoever writes it.

import { expect, test } from 'vitest';
import { foldText } from '#shared/text/fold.ts';
import { LOCALES as APP_LOCALES } from '../../../apps/desktop/app/core/words/locales.ts';
import { familyById } from '../families/all-families.ts';
import { alternativesOf, lexRun, phrasePieces } from './compile.ts';
import { lexFields } from './lex-readers.ts';
import { CLOSED_ASK, EXCEPT_WORDS, FAMILY_NAMES, LEXICONS, LOCALES } from './lexicons.ts';

test('the languages stand in the order of the app, behind English and Vietnamese', () => {
  const order = ['en', 'vi', ...APP_LOCALES];
  // The set keeps the first place of a repeated code, so `en` and `vi` stay in front, and the
  // filter drops app languages without a lexicon. A lexicon whose code the app lacks fails here,
  // being absent from the expected side.
  expect(LOCALES).toEqual([...new Set(order)].filter((code) => LOCALES.includes(code)));
  expect([CLOSED_ASK.en?.newest, EXCEPT_WORDS.vi?.before]).not.toContain(undefined);
});

test('the names of papers belong to families that exist', () => {
  expect(Object.keys(FAMILY_NAMES).filter((id) => !familyById(id))).toEqual([]);
});

/** A text that is the phrase: "[send|give] me {N}" may be "send me 3". */
function textOf(phrase: string): string {
  // Only the first alternative is tried: "give me 3" is never built. A piece without alternatives
  // stands for itself.
  return phrasePieces(phrase)
    .map((piece) => (piece === '{N}' ? '3' : (alternativesOf(piece)?.[0] ?? piece)))
    .join('');
}

test.each(LOCALES)('every phrase of %s is found where it is written', (locale) => {
  const lexicon = LEXICONS[locale]!;
  const lost = lexFields(lexicon).flatMap(([field, phrases]) =>
    phrases
      .filter((phrase) => {
        const folded = foldText(textOf(phrase).normalize('NFC'));
        // All phrases of the field compete, so another one may supply the hit, provided it spans
        // the whole text.
        const [hit] = lexRun(lexicon, field, phrases, folded);
        // Without a hit, `undefined !== 0` already holds, and `hit.end` is not read.
        return hit?.start !== 0 || hit.end !== folded.length;
      })
      .map((phrase) => `${field}: ${phrase}`),
  );
  expect(lost).toEqual([]);
});
