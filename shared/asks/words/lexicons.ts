// The languages in which asks are read. A new one is a file in `languages` and its line in `LANGUAGES`.

import { ja } from './languages/east-asian/ja.ts';
import { ko } from './languages/east-asian/ko.ts';
import { vi } from './languages/east-asian/vi.ts';
import { yue } from './languages/east-asian/yue.ts';
import { zh } from './languages/east-asian/zh.ts';
import { zhTw } from './languages/east-asian/zh-tw.ts';
import { de } from './languages/germanic/de.ts';
import { en } from './languages/germanic/en.ts';
import { nl } from './languages/germanic/nl.ts';
import { ar } from './languages/others/ar.ts';
import { hi } from './languages/others/hi.ts';
import { id } from './languages/others/id.ts';
import { tr } from './languages/others/tr.ts';
import { es } from './languages/romance/es.ts';
import { fr } from './languages/romance/fr.ts';
import { it } from './languages/romance/it.ts';
import { pt } from './languages/romance/pt.ts';
import { pl } from './languages/slavic-baltic/pl.ts';
import { ru } from './languages/slavic-baltic/ru.ts';
import {
  type ClosedAskRow,
  type ExceptRow,
  type Lexicon,
  lexiconOf,
  type TimeWords,
  timeWordsOf,
  type WrittenLanguage,
} from './lexicon.ts';

/** English and Vietnamese first, then in the order in which the app lists its languages. */
const LANGUAGES: readonly WrittenLanguage[] = [
  en,
  vi,
  es,
  fr,
  de,
  pt,
  zh,
  ja,
  ko,
  ar,
  hi,
  ru,
  id,
  tr,
  yue,
  it,
  nl,
  pl,
  zhTw,
];

/** The ids of the lexicons, in their order. */
export const LOCALES: readonly string[] = LANGUAGES.map(({ id }) => id);

export const LEXICONS: Readonly<Record<string, Lexicon>> = byId(lexiconOf);
export const EN = LEXICONS.en!;
export const VI = LEXICONS.vi!;

export const TIME_WORDS: Readonly<Record<string, TimeWords>> = byId(timeWordsOf);

export const CLOSED_ASK: Readonly<Record<string, ClosedAskRow>> = byId(({ closed, latest }) => ({
  newest: latest,
  ...closed,
}));

export const EXCEPT_WORDS: Readonly<Record<string, ExceptRow>> = byId(({ except }) => except);

/** What the languages call the document families: by the family's id, then by the language. */
export const FAMILY_NAMES: Readonly<Record<string, Record<string, string>>> = familyNames();

/** The phrases that ask for the oldest, in every language. */
export const oldestPhrases: readonly string[] = Object.values(LEXICONS).flatMap(({ oldest }) => oldest);

/** The lexicons of the locales that have one. */
export function lexes(locales: readonly string[]): Lexicon[] {
  return locales.map((locale) => LEXICONS[locale]).filter((lexicon) => lexicon !== undefined);
}

/** What a language's file says, for each language that says it. */
function byId<T>(read: (written: WrittenLanguage) => T | undefined): Record<string, T> {
  return Object.fromEntries(
    LANGUAGES.flatMap((written) => {
      const value = read(written);
      return value === undefined ? [] : [[written.id, value]];
    }),
  );
}

function familyNames(): Record<string, Record<string, string>> {
  const names: Record<string, Record<string, string>> = {};
  for (const { id, families = {} } of LANGUAGES) {
    for (const [family, spec] of Object.entries(families)) (names[family] ??= {})[id] = spec;
  }
  return names;
}
