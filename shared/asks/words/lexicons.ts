// The languages in which asks are read. A new one is a file in `languages` and its line in `LANGUAGES`.

import { ja } from './languages/east-asian/ja.ts';
import { ko } from './languages/east-asian/ko.ts';
import { vi } from './languages/east-asian/vi.ts';
import { yue } from './languages/east-asian/yue.ts';
import { zh } from './languages/east-asian/zh.ts';
import { zhTw } from './languages/east-asian/zh-tw.ts';
import { da } from './languages/germanic/da.ts';
import { de } from './languages/germanic/de.ts';
import { en } from './languages/germanic/en.ts';
import { is } from './languages/germanic/is.ts';
import { nb } from './languages/germanic/nb.ts';
import { nl } from './languages/germanic/nl.ts';
import { sv } from './languages/germanic/sv.ts';
import { ar } from './languages/others/ar.ts';
import { bn } from './languages/others/bn.ts';
import { el } from './languages/others/el.ts';
import { et } from './languages/others/et.ts';
import { fi } from './languages/others/fi.ts';
import { he } from './languages/others/he.ts';
import { hi } from './languages/others/hi.ts';
import { hu } from './languages/others/hu.ts';
import { id } from './languages/others/id.ts';
import { mr } from './languages/others/mr.ts';
import { ms } from './languages/others/ms.ts';
import { sw } from './languages/others/sw.ts';
import { ta } from './languages/others/ta.ts';
import { te } from './languages/others/te.ts';
import { tr } from './languages/others/tr.ts';
import { ur } from './languages/others/ur.ts';
import { ca } from './languages/romance/ca.ts';
import { es } from './languages/romance/es.ts';
import { fr } from './languages/romance/fr.ts';
import { it } from './languages/romance/it.ts';
import { pt } from './languages/romance/pt.ts';
import { ro } from './languages/romance/ro.ts';
import { bg } from './languages/slavic-baltic/bg.ts';
import { cs } from './languages/slavic-baltic/cs.ts';
import { hr } from './languages/slavic-baltic/hr.ts';
import { lt } from './languages/slavic-baltic/lt.ts';
import { lv } from './languages/slavic-baltic/lv.ts';
import { pl } from './languages/slavic-baltic/pl.ts';
import { ru } from './languages/slavic-baltic/ru.ts';
import { sk } from './languages/slavic-baltic/sk.ts';
import { sl } from './languages/slavic-baltic/sl.ts';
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
  bn,
  mr,
  ta,
  te,
  ur,
  sw,
  yue,
  it,
  nl,
  pl,
  ro,
  cs,
  el,
  hu,
  sv,
  da,
  fi,
  sk,
  bg,
  hr,
  lt,
  sl,
  lv,
  et,
  nb,
  he,
  is,
  ca,
  ms,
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
