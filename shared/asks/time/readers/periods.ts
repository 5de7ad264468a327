// Periods by their names in any language: "last quarter", "gần đây", "fall of 2019".

import { foldText } from '#shared/text/fold.ts';
import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { LEXICONS, TIME_WORDS } from '../../words/lexicons.ts';
import { SEASON_WORDS } from '../english-times.ts';
import { tokenFold } from '../tokens.ts';
import {
  addMonths,
  DAY,
  type DatedWindow,
  dayWin,
  monthWin,
  quarterWin,
  type Season,
  seasonMonths,
  seasonWin,
  type TimeWindow,
  weekendWin,
  weekStartOf,
  weekWin,
  yearWin,
} from '../windows.ts';
import { phraseCount } from './counts.ts';
import { localeDate } from './locale-dates.ts';
import { phraseOf, plainAt, says, wordAt } from './placement.ts';
import { localeYearAfter, yearAfter } from './years.ts';

/**
 * Used both for how far back "recent" reaches and for the margin around it.
 */
const RECENT_DAYS = 30;
const SEASONS: readonly string[] = ['spring', 'summer', 'autumn', 'winter'] satisfies Season[];

/** What the tag of a phrase means; nothing for those that say no time by themselves. */
function tagged(context: TimeContext, tag: string): TimeWindow | undefined {
  // Weeks start on the day the context sets, while weekends are counted from a fixed start of the
  // week, so that setting does not move them.
  const { today, weekStart } = context;
  const { y, m, ms } = today;
  const quarter = Math.ceil(m / 3);
  const week = weekStartOf(ms, weekStart);
  // `back` counts into the past, so -1 is the next month. addMonths carries the year: one back
  // from January is December of the year before.
  const month = (back: number): DatedWindow => monthWin(...yearAndMonth(addMonths(y, m, -back)));
  const ofQuarter = (back: number): DatedWindow => {
    // Steps back from the first month of this quarter. In February 2025 that is month 1; three
    // months earlier is October 2024, which gives quarter 4 of 2024.
    const first = addMonths(y, 3 * quarter - 2, -3 * back);
    return quarterWin(first.y, Math.ceil(first.m / 3));
  };
  switch (tag) {
    case 'lastYear':
      return yearWin(y - 1);
    case 'beforeLast.year':
      return yearWin(y - 2);
    case 'thisYear':
      return yearWin(y);
    case 'nextYear':
      return yearWin(y + 1);
    case 'lastMonth':
      return month(1);
    case 'beforeLast.month':
      return month(2);
    case 'thisMonth':
      return month(0);
    case 'nextMonth':
      return month(-1);
    case 'lastQuarter':
      return ofQuarter(1);
    case 'thisQuarter':
      return ofQuarter(0);
    case 'lastWeek':
      return weekWin(week - 7 * DAY);
    case 'beforeLast.week':
      return weekWin(week - 14 * DAY);
    case 'thisWeek':
      return weekWin(week);
    case 'nextWeek':
      return weekWin(week + 7 * DAY);
    case 'beforeLast.weekend':
      // Each offset leads from Monday to a Saturday. On Wednesday 11 June 2025 Monday is the 9th,
      // so the weekend before last starts on 31 May, the last one on 7 June and this one on 14
      // June. On a Sunday, "this weekend" is the one under way.
      return weekendWin(weekStartOf(ms, 1) - 9 * DAY);
    case 'lastWeekend':
      return weekendWin(weekStartOf(ms, 1) - 2 * DAY);
    case 'thisWeekend':
      return weekendWin(weekStartOf(ms, 1) + 5 * DAY);
    case 'yesterday':
      return dayWin(ms - DAY);
    case 'today':
      return dayWin(ms);
    case 'tomorrow':
      return dayWin(ms + DAY);
    case 'dayBeforeYesterday':
      return dayWin(ms - 2 * DAY);
    case 'recent':
      // Reaches to the end of today, so what was made today is recent too.
      return { kind: 'recent', from: ms - RECENT_DAYS * DAY, to: ms + DAY, margin: RECENT_DAYS };
    default:
      // Not a failure: relative goes on to counted phrases such as "3 weeks ago" when it gets
      // nothing here.
      return undefined;
  }
}

function yearAndMonth({ y, m }: { y: number; m: number }): [year: number, month: number] {
  return [y, m];
}

/**
 * The first match wins, so the longer "the weekend before last" must stand above "the weekend",
 * which would otherwise cut it short.
 */
const WEEKENDS: readonly [phrase: string, tag: string][] = [
  ['the weekend before last', 'beforeLast.weekend'],
  ['the last weekend', 'lastWeekend'],
  ['last weekend', 'lastWeekend'],
  ['this weekend', 'thisWeekend'],
  ['the weekend', 'lastWeekend'],
];
/** "Guten Morgen" */
const GREETINGS = new Set(['guten', 'gute', 'goede', 'schonen']);

/** Whether "recent" is a part of "the most recent" or "the least recent", which ask for an order. */
function isSuperlative(context: TimeContext, at: number, len: number, lang: string): boolean {
  if (wordAt(context, at - 1) === 'most') return true;
  const join = (tokens: readonly { f: string }[]): string => tokens.map(({ f }) => f).join('');
  const recent = join(context.t.slice(at, at + len));
  // Three tokens before and two after are joined without spaces, so an order phrase is found
  // however it was split into tokens.
  const around = join(context.t.slice(Math.max(0, at - 3), at + len + 2));
  return [lang, ...context.langs()].some((locale) => {
    const { latest, oldest } = LEXICONS[locale]!;
    return [...latest, ...oldest].some((phrase) => {
      // Folded and stripped in the same way as the joined tokens. The phrase must be at least two
      // characters longer than the "recent" word and contain it; otherwise the plain word would
      // count as an order itself.
      const order = foldText(phrase).replace(/[\s'’.]/g, '');
      return order.length > recent.length + 1 && order.includes(recent) && around.includes(order);
    });
  });
}

const COMING = new Set(['prochain', 'proximo', 'prossimo', 'viene', 'vient', 'vem']);

/** "Du week-end prochain", "del fin de semana del 3 de mayo" */
function isOtherWeekend(context: TimeContext, next: number): boolean {
  // Two positions are tried because a small word, such as "del" before a date, may stand between.
  return [next, next + 1].some(
    (at) => COMING.has(wordAt(context, at) ?? '') || localeDate(context, at) !== undefined,
  );
}

/**
 * The day is read in UTC, where 0 is Sunday and 6 is Saturday.
 */
const isWeekend = ({ today }: TimeContext) => [0, 6].includes(new Date(today.ms).getUTCDay());
const FROM = new Set(['from', 'von', 'vom', 'van']);

/** On a Tuesday, "photos from this weekend" are of the last one, and "the plan for this weekend" is for the next. */
function madeOn(context: TimeContext, at: number, tag: string): string {
  const isPast = tag === 'thisWeekend' && FROM.has(wordAt(context, at - 1) ?? '') && !isWeekend(context);
  return isPast ? 'lastWeekend' : tag;
}

/** A time that is told by today's: "last month", "3 Wochen", "gần đây". */
export function relative(context: TimeContext, at: number): TimeAnswer | undefined {
  const weekend = WEEKENDS.find(([phrase]) => says(context, at, phrase));
  if (weekend) {
    // "The weekend" is the last one on weekdays, but on a Saturday or Sunday it is the one under
    // way. The `!` below holds because tagged has a case for each tag in the table.
    const tag = isWeekend(context) && weekend[0] === 'the weekend' ? 'thisWeekend' : weekend[1];
    return { len: weekend[0].split(' ').length, w: tagged(context, madeOn(context, at, tag))! };
  }
  const phrase = phraseOf(context, at);
  if (!phrase) return undefined;
  const { tag, len, n, unit } = phrase;
  // After such a greeting, "Morgen" is the morning and not tomorrow.
  if (tag === 'tomorrow' && GREETINGS.has(wordAt(context, at - 1) ?? '')) return undefined;
  if (tag === 'recent' && isSuperlative(context, at, len, phrase.lang)) return undefined;
  // "Mijn pas" is a passport, and "pas binnengekomen facturen" came just now.
  const { f, sep } = context.t[at]!;
  if (f === 'pas' && (sep || wordAt(context, at + 1) === undefined)) return undefined;
  if (tag === 'lastWeekend' && isOtherWeekend(context, at + len)) return undefined;
  const w = tagged(context, madeOn(context, at, tag));
  // "Del fin de semana" is one, and "del fin de semana pasado" the same.
  if (w) return { len: tag === 'lastWeekend' && saysLast(context, at + len) ? len + 1 : len, w };
  // A tag may carry its unit after a dot. A unit found in the phrase itself goes before that one.
  const [name, named] = tag.split('.') as [string, typeof unit];
  const counted = unit ?? named;
  // Tags such as "summer" or "quarter" end here without an answer; season and quarter read them on
  // their own.
  if ((name !== 'ago' && name !== 'within') || !counted) return undefined;
  return { len, w: phraseCount(context.today.ms, name === 'within', n, counted) };
}

/**
 * The two runs of four share their numbers: "third" at 2 and "3rd" at 6 both give 3.
 */
const QUARTER_ORDS: ReadonlyMap<string, number> = new Map(
  ['first', 'second', 'third', 'fourth', '1st', '2nd', '3rd', '4th'].map((word, at) => [word, (at % 4) + 1]),
);

/** "Q3 2024", "the third quarter of last year", "quý 3". */
export function quarter(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const said = quarterAt(context, start);
  // The short and written-out forms can only give 1 to 4, but the number in a locale phrase can be
  // any, so it is checked here.
  if (!said || said.q < 1 || said.q > 4) return undefined;
  const at = start + said.len;
  const year = yearAfter(context, at) ?? (said.lang ? localeYearAfter(context, at, said.lang) : undefined);
  const { today } = context;
  // Without a year, the latest quarter that has begun is meant. In May 2025, Q2 starts in month 4
  // and is of 2025; Q3 starts in month 7 and so is of 2024. The window is then marked `free`.
  const y = year?.y ?? (3 * said.q - 2 <= today.m ? today.y : today.y - 1);
  const w = quarterWin(y, said.q);
  return { len: at + (year?.len ?? 0) - from, w: year ? w : { ...w, free: true } };
}

/**
 * Fixed forms come before locale phrases, and only the latter return a language, which lets
 * quarter look for a year said in that language.
 */
function quarterAt(context: TimeContext, at: number): { q: number; len: number; lang?: string } | undefined {
  const word = wordAt(context, at) ?? '';
  const next = wordAt(context, at + 1) ?? '';
  const short = /^(?:q([1-4])|([1-4])q)$/.exec(word);
  if (short) return { q: Number(short[1] ?? short[2]), len: 1 };
  if ((word === 'quarter' || word === 'quy') && /^[1-4]$/.test(next)) return { q: Number(next), len: 2 };
  if (word === 'quy' && ROMAN.includes(next)) return { q: ROMAN.indexOf(next) + 1, len: 2 };
  if ((next === 'quarter' || next === 'qtr') && QUARTER_ORDS.has(word))
    return { q: QUARTER_ORDS.get(word)!, len: 2 };
  const phrase = phraseOf(context, at);
  if (phrase?.tag !== 'quarter' || phrase.n === undefined) return undefined;
  // "T3" is the third quarter in one language and March in another.
  if (phrase.len === 1 && /^[a-z]\d$/.test(word) && !context.langs().includes(phrase.lang)) return undefined;
  return { q: phrase.n, len: phrase.len, lang: phrase.lang };
}

/**
 * The place in the list, plus one, is the quarter.
 */
const ROMAN = ['i', 'ii', 'iii', 'iv'];

/** "I somras": words for a season that is over. */
const LAST_SEASONS = new Set([
  'roi',
  'somras',
  'vintras',
  'varas',
  'hostas',
  '지난봄',
  '지난여름',
  '지난가을',
  '지난겨울',
]);
/**
 * Said after the season. The number of words in the match is added to the length of the answer.
 */
const VI_LAST = ['vua roi', 'vua qua', 'roi'];

/**
 * The number of years back. Zero for "this" differs from undefined, for nothing said, so the tests
 * on it compare with undefined and not by truth.
 */
const SEASON_LEADS: Readonly<Record<string, number>> = { last: 1, past: 1, this: 0 };

/** "Summer", "last winter", "fall of 2019", "mùa hè năm ngoái". */
export function season(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = wordAt(context, from) ?? '';
  let back = SEASON_LEADS[lead] ?? (saysLast(context, from) ? 1 : undefined);
  const start = back !== undefined || lead === 'the' ? from + 1 : from;
  // An English season name wins and leaves `phrase` undefined, so everything below that asks for
  // `phrase` concerns other languages only.
  const phrase = SEASON_WORDS.has(plainAt(context, start) ?? '') ? undefined : phraseOf(context, start);
  const name = (SEASON_WORDS.get(plainAt(context, start) ?? '') ??
    SEASONS.find((known) => known === phrase?.tag)) as Season | undefined;
  if (!name) return undefined;
  let at = start + (phrase?.len ?? 1);
  // When "last" is inside the phrase, as in "somras", its tokens are already counted; when it
  // follows, as in "mùa hè vừa rồi", line by line length must grow by its words.
  const isOver = phrase && context.t.slice(start, at).some(({ f }) => LAST_SEASONS.has(f));
  const last = VI_LAST.find((words) => says(context, at, words));
  if (phrase && back === undefined && (isOver || last || saysLast(context, at))) {
    back = 1;
    if (!isOver) at += last?.split(' ').length ?? 1;
  }
  // A year that is said outranks "last" and "this": "last summer 2019" is the summer of 2019.
  const year = yearAfter(context, at) ?? (phrase ? localeYearAfter(context, at, phrase.lang) : undefined);
  const len = at + (year?.len ?? 0) - from;
  if (year) return { len, w: seasonWin(year.y, name) };
  if (back === undefined) {
    const word = wordAt(context, start)!;
    // With neither a year nor "last" or "this", the season is given as months without a year.
    const w: TimeWindow = { kind: 'season', months: seasonMonths(name), margin: 14, free: true };
    // "Winter tires" may have been bought in May.
    return { len, w: SEASON_WORDS.has(word) ? { ...w, soft: true } : w };
  }
  return { len, w: back === 0 ? nearestSeason(context, name) : lastSeason(context, name) };
}

const LAST_WORDS = new Map<string, ReadonlySet<string>>();

/** What "last" is in a language, by its words for the last month and year: "dernier", "прошлого". */
function lastWords(lang: string): ReadonlySet<string> {
  let words = LAST_WORDS.get(lang);
  if (!words) {
    const { rel } = LEXICONS[lang]!;
    const { units, of, on } = TIME_WORDS[lang]!;
    // Units and small words are folded like the phrases they are taken from. Out of "mois dernier"
    // the unit "mois" goes and "dernier" stays. Words of three letters or fewer are dropped too,
    // so a short word for "last" is not found this way.
    const others = new Set([...Object.values(units).flat(), ...of, ...on].map(tokenFold));
    const said = ['lastWeek', 'lastMonth', 'lastYear', 'lastQuarter'].flatMap((slot) => rel[slot] ?? []);
    words = new Set(
      said
        .flatMap((phrase) => phrase.split(' ').map(tokenFold))
        .filter((word) => word.length > 3 && !others.has(word)),
    );
    LAST_WORDS.set(lang, words);
  }
  return words;
}

/** Whether a word is "last" in the ask's own language. */
export function saysLast(context: TimeContext, at: number): boolean {
  const word = wordAt(context, at);
  // English is left out here; its "last" is covered by the fixed tables for seasons and weekends.
  return word !== undefined && context.langs().some((lang) => lang !== 'en' && lastWords(lang).has(word));
}

/** The last one that is over. */
function lastSeason({ today }: TimeContext, name: Season): DatedWindow {
  // Tried from the newest back, so the first one that has ended is the latest. A season that runs
  // over New Year may still be open for the year before, which is why a third year is tried.
  const over = [0, 1, 2].map((back) => seasonWin(today.y - back, name)).find(({ to }) => to <= today.ms);
  return over!;
}

/** The one that is now, or that is closest. */
function nearestSeason({ today }: TimeContext, name: Season): DatedWindow {
  // The distance is 0 inside the season. One that starts in 30 days beats one that ended 270 days
  // ago. Only this year's and the year before's are compared, and a tie goes to this year's, as
  // the sort keeps the order of equals.
  const away = ({ from, to }: DatedWindow): number => Math.max(from - today.ms, today.ms - to, 0);
  return [0, 1].map((back) => seasonWin(today.y - back, name)).sort((a, b) => away(a) - away(b))[0]!;
}
