// Brings the words of an ask into the form in which the time readers know them: "last week's", "Mayish", "Navidad",
// "yesturday".

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import { asciiDigits } from '../text/fold-map.ts';
import { LEXICONS, TIME_WORDS } from '../words/lexicons.ts';
import { rawVocab } from '../words/vocabulary.ts';
import { elidedWord } from './elided.ts';
import { EN_DAYS, EN_MONTHS, SEASON_WORDS, UNIT_MS } from './english-times.ts';
import { HOLIDAY_WORDS } from './holiday-names.ts';
import { readTypo } from './typos.ts';
import { localeMonth, localeVocab } from './vocabulary.ts';

const DAY_POSSESSIVES = new Set(['yesterdays', 'todays', 'tonights']);
const UNIT_POSSESSIVES = new Set(['weeks', 'months', 'years', 'yrs', 'wks', 'mths']);
/** Months that are first names as well: "April's photos" are hers. */
const NAMES = new Set(['jan', 'april', 'may', 'june']);
export const POSSESSIVE_DATE: ReadonlySet<string> = new Set([
  'yesterday',
  'today',
  'tonight',
  'week',
  'month',
  'quarter',
  'year',
  'weekend',
  'night',
  ...[...EN_MONTHS.keys()].filter((month) => !NAMES.has(month)),
  ...EN_DAYS.keys(),
  ...SEASON_WORDS.keys(),
]);
const APOSTROPHE_S = /['’]s$/i;
/** Turkish and Hungarian: 2020'den, 2020-ban. */
const YEAR_WITH_ENDING = /^((?:19|20)\d\d)['’:-]\p{L}{1,5}$/u;
const ISH = /^([a-z]+)-?ish$/;

/** The tokens as the time readers compare them, one for each. */
export function canonical(tokens: readonly AskToken[]): AskToken[] {
  return tokens.map((token, at) => canonicalToken(token, tokens, at));
}

/** A word for a date without its possessive ending. */
export function possessive(token: AskToken, previous: AskToken | undefined): AskToken {
  const { f, raw } = token;
  if (DAY_POSSESSIVES.has(f) || (UNIT_POSSESSIVES.has(f) && previous?.f === 'last')) {
    return { ...token, f: f.slice(0, -1) };
  }
  if (!APOSTROPHE_S.test(raw)) return token;
  const stem = foldText(raw.replace(APOSTROPHE_S, '')).replace(/[.'’]/g, '');
  return POSSESSIVE_DATE.has(stem) || /^(?:19|20)\d\d$/.test(stem) ? { ...token, f: stem } : token;
}

function canonicalToken(given: AskToken, tokens: readonly AskToken[], at: number): AskToken {
  const token = possessive(given, tokens[at - 1]);
  const stem = ISH.exec(token.f)?.[1];
  if (stem && (EN_MONTHS.has(stem) || SEASON_WORDS.has(stem))) return { ...token, f: stem, rough: true };
  const f = YEAR_WITH_ENDING.exec(token.raw)?.[1] ?? asciiDigits(elidedWord(token.raw) ?? token.f);
  const holiday = HOLIDAY_WORDS.get(f);
  if (holiday) return { ...token, f: holiday };
  const next = tokens[at + 1]?.f;
  const meant =
    /^[a-z]{2,}$/.test(f) && !isForeignTime(f)
      ? readTypo(f, {
          prev: tokens[at - 1]?.f,
          next,
          alone: tokens.length === 1,
          nextIsTimeWord: next !== undefined && isTimeWord(next),
        })
      : undefined;
  const known = meant === undefined || isForeignWord(f) ? f : meant;
  return known === token.f ? token : { ...token, f: known };
}

function isTimeWord(word: string): boolean {
  return (
    UNIT_MS.has(word) ||
    word === 'weekend' ||
    word === 'quarter' ||
    word === 'night' ||
    EN_MONTHS.has(word) ||
    EN_DAYS.has(word) ||
    SEASON_WORDS.has(word)
  );
}

/** "Todas" is all of them in Spanish, and no misspelt "today". */
function isForeignWord(word: string): boolean {
  return Object.values(LEXICONS).some((lexicon) => lexicon.id !== 'en' && rawVocab(lexicon).has(word));
}

let foreignUnits: ReadonlySet<string> | undefined;

/** "Septiembre" is no misspelt "September", and "3 jours" are no hours. */
function isForeignTime(word: string): boolean {
  foreignUnits ??= new Set(
    Object.entries(TIME_WORDS).flatMap(([locale, { units }]) =>
      locale === 'en' ? [] : Object.values(units).flat().map(foldText),
    ),
  );
  return (
    foreignUnits.has(word) ||
    (localeMonth(word).size > 0 && !EN_MONTHS.has(word)) ||
    localeVocab()
      .first.get(word)
      ?.some(({ lang }) => lang !== 'en') === true
  );
}
