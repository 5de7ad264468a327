// Reads misspelt time words of English: "lsat week", "recipts from janurary". What is a word of its own stays as it is, and
// short words are only corrected where a time is expected.

import { REAL_WORDS } from '../data/real-words.ts';
import { editDistance } from './edit-distance.ts';
import { EN_DAYS, EN_MONTHS, UNIT_MS } from './english-times.ts';
import { CUED, LONE, mistakesIn, UNITS } from './time-spellings.ts';

/** The words around the one that is read. */
export interface TypoContext {
  prev?: string;
  next?: string;
  /** The ask is this one word. */
  alone?: boolean;
  nextIsTimeWord?: boolean;
}

const SHORT: ReadonlyMap<string, string> = new Map(
  Object.entries({
    yr: 'year',
    yrs: 'years',
    wk: 'week',
    wks: 'weeks',
    mth: 'month',
    mths: 'months',
    mnth: 'month',
    mnths: 'months',
    mos: 'months',
    qtr: 'quarter',
    wknd: 'weekend',
    yday: 'yesterday',
    ystd: 'yesterday',
    yest: 'yesterday',
    tdy: 'today',
    tonite: 'tonight',
    tonght: 'tonight',
    xmas: 'christmas',
  }),
);
const SHORT_UNIT = new Set(['yr', 'yrs', 'wk', 'wks', 'mth', 'mths', 'mnth', 'mnths', 'mos', 'qtr', 'wknd']);

const LEADS = new Set(['last', 'lst', 'past', 'this', 'a', 'an', 'few', 'couple', 'several']);
const FRAMES = new Set(['last', 'this', 'past']);
const CUES = new Set('in last this past from since until before after early mid late during of'.split(' '));
const LASTS = new Set(['lst', 'lsat', 'laast', 'lasst']);

/** People whose names are a letter away from a month or day. */
const NEAR_NAMES =
  'marc marco marcos marcel marcia marcha marta martha marcy augusta augusto augustin augustine augustus junie julie julia';

let real: ReadonlySet<string> | undefined;

/** The time word that a folded word was meant to be, or nothing. */
export function readTypo(
  word: string,
  { prev = '', next = '', alone = false, nextIsTimeWord = false }: TypoContext,
): string | undefined {
  const afterNumber = /^\d+$/.test(prev);
  const short = SHORT.get(word);
  if (short) return !SHORT_UNIT.has(word) || afterNumber || LEADS.has(prev) ? short : undefined;
  if (!/^[a-z]{3,15}$/.test(word) || isTimeWord(word)) return undefined;
  if (LASTS.has(word)) return nextIsTimeWord ? 'last' : undefined;
  const isFramed = afterNumber || FRAMES.has(prev);
  if (word.length < 5 && !isFramed) return undefined;
  real ??= new Set(`${REAL_WORDS} ${NEAR_NAMES}`.split(' '));
  if (real.has(word)) return undefined;
  const unit = isFramed ? nearest(word, UNITS) : undefined;
  if (unit || word.length < 5) return unit;
  const isCued = alone || CUES.has(prev) || /^(?:19|20)\d\d$/.test(next);
  return nearest(word, LONE) ?? (isCued ? nearest(word, CUED) : undefined);
}

function isTimeWord(word: string): boolean {
  return (
    EN_MONTHS.has(word) ||
    EN_DAYS.has(word) ||
    UNIT_MS.has(word) ||
    [LONE, CUED, UNITS].some((words) => words.includes(word))
  );
}

/** The closest of some words, if it is close enough; of equally close ones the first. */
function nearest(word: string, words: readonly string[]): string | undefined {
  let bound = mistakesIn(word);
  let found: string | undefined;
  for (const candidate of words) {
    const distance = editDistance(word, candidate, bound);
    if (distance > bound) continue;
    found = candidate;
    bound = distance - 1;
    if (bound < 0) break;
  }
  return found;
}
