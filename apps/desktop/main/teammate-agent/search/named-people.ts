// The people whom an ask names: of their papers, and not of a firm that bears their name, or of whoever is written to.
import { addresseesOf } from '#shared/asks/reader/people/addressees.ts';
import { askedPeople, withoutMarch } from '#shared/asks/reader/people/asked-people.ts';
import {
  EN_GIVEN,
  isVnSurname,
  VN_FAMILY,
  VN_GIVEN,
  VN_MIDDLE,
} from '#shared/asks/reader/people/given-names.ts';
import { KIN_WORDS } from '#shared/asks/reader/people/kin.ts';
import { looksVietnamese } from '#shared/asks/reader/people/looks-vietnamese.ts';
import { onlyOrgNamed } from '#shared/asks/reader/people/org-names.ts';
import { sentenceVerbs } from '#shared/asks/reader/people/sentence-verbs.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { lexHonorificNames } from '#shared/asks/words/lex-readers.ts';
import type { Lexicon } from '#shared/asks/words/lexicon.ts';
import { lexes } from '#shared/asks/words/lexicons.ts';
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold, foldText } from '#shared/text/fold.ts';

/** One after another, where they may be one person's: "Trần Thị Mai". */
const NAME_RUNS = /(?<=\s)\p{Lu}\p{Ll}+(?:\s\p{Lu}\p{Ll}+)*/gu;
/** A longer one, without spaces, is more than a name. */
const LONGEST_UNSPACED = 4;

/** Folded, each once. */
export function peopleIn(typed: string): string[] {
  const text = withoutMarch(typed.normalize('NFC'));
  const addressed = addresseesOf(text);
  const verbs = sentenceVerbs(text);
  const names = new Set([
    ...givenNames(text),
    ...namedAsMonths(text),
    ...titledNames(text),
    ...askedPeople(text, addressed).map(({ name }) => name),
  ]);
  return [...names].filter((name) => !addressed.has(name) && !verbs.has(name) && !onlyOrgNamed(text, name));
}

/** "Ben" is a common word in Catalan and Turkish, "Mai" in Vietnamese, but not with a capital in the middle of an ask. */
function givenNames(text: string): string[] {
  const isVietnamese = looksVietnamese(text);
  return (text.match(NAME_RUNS) ?? []).flatMap((run) => {
    const words = fold(run).split(' ');
    // "Hoa Sen" is a company, "Trần Thị Mai" a person.
    const isName =
      isVietnamese && words.every((word) => VN_GIVEN.has(word) || VN_MIDDLE.has(word) || VN_FAMILY.has(word));
    return words.filter((word) => isName || EN_GIVEN.has(word));
  });
}

const MONTH_NAMES =
  /(?<![\p{L}\p{N}])(april|august|june|may)\s+(?!(?:to|do|thai)(?!\p{L}))([\p{L}\p{M}]+)(['’]s)?/giu;
const SHORT_NAME = 3;

/** "May Nguyen" and "June Holloway's" name a person; "May to July" and "may le" don't, though some are called so. */
function namedAsMonths(text: string): string[] {
  return [...text.matchAll(MONTH_NAMES)].flatMap(([, name, next, owns]) => {
    const isNamed = /^\p{Lu}/u.test(next!) && /^\p{Lu}/u.test(name!);
    const isSurname = isVnSurname(fold(next!)) && (isNamed || next!.length > SHORT_NAME);
    return isSurname || (owns && isNamed) ? fold(name!) : [];
  });
}

/** Makers whose names sound like somebody's, in folded text: the receipt of Dr. Martens is for shoes. */
const TITLED_FIRMS =
  /(?<![\p{L}\p{N}])(?:dr\.?\s*(?:martens|oetker|pepper|hauschka)|mr\.?\s*(?:proper|muscle|clean))(?![\p{L}\p{N}])/gu;

/** "Mr. Okafor", "田中さん" */
function titledNames(text: string): string[] {
  const folded = foldText(text).replace(TITLED_FIRMS, ' ');
  const written = new Set((text.match(/\p{Lu}[\p{L}\p{M}]+/gu) ?? []).map(foldText));
  return titling(text).flatMap((lexicon) => {
    const titles = lexicon.honorific.after;
    return lexHonorificNames(lexicon, folded).filter((name) =>
      /\p{Lo}/u.test(name)
        ? name.length <= LONGEST_UNSPACED && !titles.includes(name) && !KIN_WORDS.has(name)
        : written.has(name) || (lexicon.id === 'en' && name.length > 2 && !englishWord(name)),
    );
  });
}

/** "Mr" beside a name is on no file of theirs; "uncle" may be. */
export function withoutTitles(words: readonly string[], typed: string): string[] {
  const text = typed.normalize('NFC');
  const names = titledNames(text);
  if (names.length === 0) return [...words];
  const titles = new Set(
    titling(text)
      .flatMap(({ honorific }) => [...honorific.before, ...honorific.after])
      .map(fold)
      .filter((title) => !KIN_WORDS.has(title)),
  );
  // Korean writes them as one word.
  const nameIn = (word: string) =>
    names.find((name) => word.startsWith(name) && titles.has(word.slice(name.length)));
  return words.filter((word) => !titles.has(word)).map((word) => nameIn(word) ?? word);
}

/** The languages of a text that tell names by their titles: in Vietnamese everybody has one, and "anh" is a photo, too. */
function titling(text: string): Lexicon[] {
  return lexes([...new Set(['en', ...askLocales(text)])]).filter(({ id }) => id !== 'vi');
}
