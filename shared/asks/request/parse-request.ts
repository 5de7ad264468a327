// The first, cheap reading of a file request. It is asked for at every keystroke and for every title, so one reading is
// kept for each text; what "last month" means changes with the month, so a reading holds for one.

import type { RequestReading } from '../records/request-reading.ts';
import { Lru } from '../text/lru.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { askLocales } from '../words/ask-locales.ts';
import { detectLang, VI_CHAR_RE } from './ask-language.ts';
import {
  askedKinds,
  BARE_ANH_RE,
  BARE_CODE_OWN_RE,
  BARE_CODE_RE,
  BARE_DOC_RE,
  BARE_SHEET_RE,
} from './asked-kinds.ts';
import { CODE_LANG_RE, KIND_RES } from './kind-tables.ts';
import { EN_MONTH_RE, MONTH_CUE_AFTER_RE, MONTH_CUE_BEFORE_RE, NAME_AFTER_RE } from './month-words.ts';
import { FILE_EXT_RE, namesIn, ORDINAL_RE, QUOTE_RE, TOKEN_RE } from './name-like.ts';
import {
  EN_FILLER_RE,
  FRIEND_RE,
  NAM_BEFORE_YEAR_RE,
  namingWords,
  REL_YEAR_STRIP_RES,
  VERB_FILLER_RE,
  VI_FILLER_RE,
} from './naming-words.ts';
import { LAST_THING_RE, LATEST_RE, LATEST_STRIP_RE, wantsLatest } from './newest.ts';
import {
  MM_YYYY_RE,
  Q_RE,
  QUARTER_NUM_RE,
  QUARTER_ORD_RE,
  REL_MONTH_RES,
  REL_QUARTER_RES,
  T_MONTH_RE,
  VI_MONTH_RE,
  VI_QUARTER_RE,
} from './periods.ts';
import { withoutLeftOutTimes } from './without-left-out.ts';
import { detectYears, FY_RE, REL_YEAR_RES, YEAR_RE } from './years.ts';

/** The most that is read of an ask. */
const MAX_INPUT = 2000;

/** Readings by month and text; whoever asks gets a copy. */
const PARSES = new Lru<string, RequestReading>(500);

export function parseRequest(text: unknown, now: Date = new Date()): RequestReading {
  if (typeof text !== 'string') return parseFresh(text, now);
  const key = `${now.getFullYear()}-${now.getMonth()}\0${text}`;
  let reading = PARSES.get(key);
  if (!reading) {
    reading = parseFresh(text, now);
    PARSES.set(key, reading);
  }
  return copyReading(reading);
}

export function parseFresh(text: unknown, now: Date): RequestReading {
  const ask = typeof text === 'string' ? text.slice(0, MAX_INPUT).normalize('NFC') : '';
  if (ask.trim() === '') {
    return { query: '', kinds: [], years: [], wantsLatest: false, names: [], lang: 'und' };
  }
  const lang = detectLang(ask);
  const locales = askLocales(ask, lang);
  const tokens = askTokens(ask);
  const { when } = readWhen(tokens, { now: now.getTime() });
  return {
    query: namingWords(ask, lang, locales, { tokens, when }),
    kinds: askedKinds(ask, locales, lang),
    years: detectYears(
      withoutLeftOutTimes(ask, now),
      now,
      locales.filter((locale) => locale !== 'en' && locale !== 'vi'),
    ),
    wantsLatest: wantsLatest(ask, locales),
    names: namesIn(ask),
    lang,
  };
}

/** The patterns of this reading, to be made ready before the first ask. */
export function _parseRegexes(): RegExp[] {
  const first = (pairs: readonly (readonly [RegExp, number])[]): RegExp[] => pairs.map(([re]) => re);
  return [
    BARE_SHEET_RE,
    BARE_DOC_RE,
    BARE_ANH_RE,
    BARE_CODE_RE,
    BARE_CODE_OWN_RE,
    CODE_LANG_RE,
    ...KIND_RES.map(({ re }) => re),
    YEAR_RE,
    FY_RE,
    ...first(REL_YEAR_RES),
    EN_MONTH_RE,
    MONTH_CUE_BEFORE_RE,
    MONTH_CUE_AFTER_RE,
    NAME_AFTER_RE,
    VI_MONTH_RE,
    T_MONTH_RE,
    MM_YYYY_RE,
    Q_RE,
    QUARTER_NUM_RE,
    QUARTER_ORD_RE,
    VI_QUARTER_RE,
    ...first(REL_MONTH_RES),
    ...first(REL_QUARTER_RES),
    LATEST_RE,
    LAST_THING_RE,
    QUOTE_RE,
    TOKEN_RE,
    FILE_EXT_RE,
    ORDINAL_RE,
    VERB_FILLER_RE,
    EN_FILLER_RE,
    VI_FILLER_RE,
    NAM_BEFORE_YEAR_RE,
    FRIEND_RE,
    VI_CHAR_RE,
    ...REL_YEAR_STRIP_RES,
    LATEST_STRIP_RE,
  ];
}

function copyReading(reading: RequestReading): RequestReading {
  const { kinds, years, names } = reading;
  return { ...reading, kinds: [...kinds], years: [...years], names: [...names] };
}
