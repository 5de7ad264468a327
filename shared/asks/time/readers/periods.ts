// Periods by their names in any language, and parts of them: "last quarter", "cuối năm", "the second weekend of June".

import { foldText } from '#shared/text/fold.ts';
import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { LEXICONS, TIME_WORDS } from '../../words/lexicons.ts';
import { englishWord } from '../../words/vocabulary.ts';
import { SEASON_WORDS } from '../english-times.ts';
import { isSpelledSo } from '../phrase-at.ts';
import { tokenFold } from '../tokens.ts';
import { localeVocab } from '../vocabulary.ts';
import {
  addMonths,
  DAY,
  type DatedWindow,
  dateOf,
  dayWin,
  isDated,
  monthWin,
  narrowWindow,
  type PeriodPart,
  quarterWin,
  type Season,
  seasonMonths,
  seasonWin,
  type TimeWindow,
  weekStartOf,
  yearWin,
  ymd,
} from '../windows.ts';
import { phraseCount } from './counts.ts';
import { cjkDate, localeDate } from './locale-dates.ts';
import { monthAt, monthLoose } from './months.ts';
import { phraseOf, plainAt, says, wordAt } from './placement.ts';
import { POSTPOSED, WEEK_ORD } from './time-words.ts';
import { bareYear, decade, localeYearAfter, yearAfter } from './years.ts';

const RECENT_DAYS = 30;
const SEASONS: readonly string[] = ['spring', 'summer', 'autumn', 'winter'] satisfies Season[];

/** What the tag of a phrase means; nothing for those that say no time by themselves. */
function tagged(context: TimeContext, tag: string): TimeWindow | undefined {
  const { today, weekStart } = context;
  const { y, m, ms } = today;
  const quarter = Math.ceil(m / 3);
  const week = weekStartOf(ms, weekStart);
  const month = (back: number): DatedWindow => monthWin(...yearAndMonth(addMonths(y, m, -back)));
  const ofQuarter = (back: number): DatedWindow => {
    const first = addMonths(y, 3 * quarter - 2, -3 * back);
    return quarterWin(first.y, Math.ceil(first.m / 3));
  };
  switch (tag) {
    case 'lastYear':
      return yearWin(y - 1);
    case 'thisYear':
      return yearWin(y);
    case 'nextYear':
      return yearWin(y + 1);
    case 'lastMonth':
      return month(1);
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
    case 'thisWeek':
      return weekWin(week);
    case 'nextWeek':
      return weekWin(week + 7 * DAY);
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
      return { kind: 'recent', from: ms - RECENT_DAYS * DAY, to: ms + DAY, margin: RECENT_DAYS };
    default:
      return undefined;
  }
}

function yearAndMonth({ y, m }: { y: number; m: number }): [year: number, month: number] {
  return [y, m];
}

function weekWin(start: number): DatedWindow {
  return { kind: 'week', from: start, to: start + 7 * DAY, margin: 1 };
}

function weekendWin(saturday: number): DatedWindow {
  return { kind: 'day', from: saturday, to: saturday + 2 * DAY, margin: 1 };
}

const WEEKENDS: readonly [phrase: string, tag: string][] = [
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
  const around = join(context.t.slice(Math.max(0, at - 3), at + len + 2));
  return [lang, ...context.langs()].some((locale) => {
    const { latest, oldest } = LEXICONS[locale]!;
    return [...latest, ...oldest].some((phrase) => {
      const order = foldText(phrase).replace(/[\s'’.]/g, '');
      return order.length > recent.length + 1 && order.includes(recent) && around.includes(order);
    });
  });
}

/** A time that is told by today's: "last month", "3 Wochen", "gần đây". */
export function relative(context: TimeContext, at: number): TimeAnswer | undefined {
  const weekend = WEEKENDS.find(([phrase]) => says(context, at, phrase));
  if (weekend) {
    const isOn = [0, 6].includes(new Date(context.today.ms).getUTCDay());
    const tag = isOn && weekend[0] === 'the weekend' ? 'thisWeekend' : weekend[1];
    return { len: weekend[0].split(' ').length, w: tagged(context, tag)! };
  }
  const phrase = phraseOf(context, at);
  if (!phrase) return undefined;
  const { tag, len, n, unit } = phrase;
  if (tag === 'tomorrow' && GREETINGS.has(wordAt(context, at - 1) ?? '')) return undefined;
  if (tag === 'recent' && isSuperlative(context, at, len, phrase.lang)) return undefined;
  const w = tagged(context, tag);
  if (w) return { len, w };
  const [name, named] = tag.split('.') as [string, typeof unit];
  const counted = unit ?? named;
  if ((name !== 'ago' && name !== 'within') || !counted) return undefined;
  return { len, w: phraseCount(context.today.ms, name === 'within', n, counted) };
}

const QUARTER_ORDS: ReadonlyMap<string, number> = new Map(
  ['first', 'second', 'third', 'fourth', '1st', '2nd', '3rd', '4th'].map((word, at) => [word, (at % 4) + 1]),
);

/** "Q3 2024", "the third quarter of last year", "quý 3". */
export function quarter(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const said = quarterAt(context, start);
  if (!said || said.q < 1 || said.q > 4) return undefined;
  const at = start + said.len;
  const year = yearAfter(context, at) ?? (said.lang ? localeYearAfter(context, at, said.lang) : undefined);
  const { today } = context;
  const y = year?.y ?? (3 * said.q - 2 <= today.m ? today.y : today.y - 1);
  const w = quarterWin(y, said.q);
  return { len: at + (year?.len ?? 0) - from, w: year ? w : { ...w, free: true } };
}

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

const ROMAN = ['i', 'ii', 'iii', 'iv'];

const SEASON_LEADS: Readonly<Record<string, number>> = { last: 1, past: 1, this: 0 };

/** "Summer", "last winter", "fall of 2019", "mùa hè năm ngoái". */
export function season(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = wordAt(context, from) ?? '';
  let back = SEASON_LEADS[lead] ?? (saysLast(context, from) ? 1 : undefined);
  const start = back !== undefined || lead === 'the' ? from + 1 : from;
  const phrase = SEASON_WORDS.has(plainAt(context, start) ?? '') ? undefined : phraseOf(context, start);
  const name = (SEASON_WORDS.get(plainAt(context, start) ?? '') ??
    SEASONS.find((known) => known === phrase?.tag)) as Season | undefined;
  if (!name) return undefined;
  let at = start + (phrase?.len ?? 1);
  if (phrase && back === undefined && saysLast(context, at)) {
    back = 1;
    at += 1;
  }
  const year = yearAfter(context, at) ?? (phrase ? localeYearAfter(context, at, phrase.lang) : undefined);
  const len = at + (year?.len ?? 0) - from;
  if (year) return { len, w: seasonWin(year.y, name) };
  if (back === undefined) {
    const word = wordAt(context, start)!;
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
  return word !== undefined && context.langs().some((lang) => lang !== 'en' && lastWords(lang).has(word));
}

/** The last one that is over. */
function lastSeason({ today }: TimeContext, name: Season): DatedWindow {
  const over = [0, 1, 2].map((back) => seasonWin(today.y - back, name)).find(({ to }) => to <= today.ms);
  return over!;
}

/** The one that is now, or that is closest. */
function nearestSeason({ today }: TimeContext, name: Season): DatedWindow {
  const away = ({ from, to }: DatedWindow): number => Math.max(from - today.ms, today.ms - to, 0);
  return [0, 1].map((back) => seasonWin(today.y - back, name)).sort((a, b) => away(a) - away(b))[0]!;
}

export interface PartLead {
  part: PeriodPart;
  len: number;
  lang?: string;
}

const BEFORE_THE = new Set(['toward', 'towards', 'near', 'at', 'around']);
const EN_PARTS = new Set(['early', 'mid', 'late']);
const EN_PART_PHRASES: readonly [phrase: string, part: PeriodPart][] = [
  ['first half of', 'firstHalf'],
  ['second half of', 'secondHalf'],
  ['end of', 'end'],
  ['beginning of', 'begin'],
  ['start of', 'begin'],
  ['middle of', 'mid'],
];
const VI_PARTS: Readonly<Record<string, PeriodPart>> = {
  đầu: 'early',
  dau: 'early',
  giữa: 'mid',
  giua: 'mid',
  cuối: 'late',
  cuoi: 'late',
};
const VI_PERIODS = new Set(['nam', 'thang', 'quy']);

/** The words before a period that take a part of it: "early", "towards the end of", "cuối". */
export function partLead(context: TimeContext, from: number): PartLead | undefined {
  const first = wordAt(context, from) ?? '';
  const isThe = first === 'the';
  const skipped = isThe ? 1 : BEFORE_THE.has(first) && wordAt(context, from + 1) === 'the' ? 2 : 0;
  const at = from + skipped;
  const word = wordAt(context, at) ?? '';
  for (const part of ['early', 'late'] as const) {
    if (says(context, at, `${part} in`)) return { part, len: skipped + 2 };
  }
  if (skipped === 0 && EN_PARTS.has(word)) return { part: word as PeriodPart, len: 1 };
  const phrase = EN_PART_PHRASES.find(([words]) => says(context, at, words));
  if (phrase) return { part: phrase[1], len: skipped + phrase[0].split(' ').length };
  if (skipped > 0) return undefined;
  if (VI_PERIODS.has(wordAt(context, at + 1) ?? '')) {
    const part = VI_PARTS[context.t[at]!.raw.toLowerCase()];
    if (part) return { part, len: 1 };
  }
  const local = localeVocab()
    .parts.get(word)
    ?.find(
      ({ lang, words, spelled }) =>
        words.every((said, step) => wordAt(context, at + step) === said) &&
        (!spelled || spelled.every((form, step) => isSpelledSo(form, context.t[at + step]!.raw))) &&
        (words.length > 1 || !englishWord(word) || context.langs().includes(lang)),
    );
  return local && { part: local.part, len: local.words.length, lang: local.lang };
}

/** "The end of last year", "mid March", "đầu tháng 5". */
export function periodPart(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = partLead(context, from);
  if (!lead) return undefined;
  const at = from + lead.len;
  const period = periodAt(context, at, lead);
  const narrowed = period && narrowWindow(context, period.w, lead.part);
  if (!narrowed) return undefined;
  const isNext = wordAt(context, at) === 'next';
  const w =
    narrowed.kind === 'year' && narrowed.from! > context.today.ms && !isNext
      ? aYearEarlier(narrowed)
      : narrowed;
  return { len: lead.len + period.len, w };
}

const PERIODS: readonly ((context: TimeContext, at: number) => TimeAnswer | undefined)[] = [
  cjkDate,
  localeDate,
  quarter,
  season,
  relative,
  bareYear,
];

const PARTS_BEHIND = new WeakMap<TimeContext, boolean>();

function hasPartBehind(context: TimeContext): boolean {
  let has = PARTS_BEHIND.get(context);
  if (has === undefined) {
    const { parts } = localeVocab();
    has = context.t.some(({ f }) => parts.get(f)?.some(({ lang }) => POSTPOSED.has(lang)));
    PARTS_BEHIND.set(context, has);
  }
  return has;
}

/** The same in languages that say the part after the period: "2023 sonu", "3月初め". */
export function partBehind(context: TimeContext, from: number): TimeAnswer | undefined {
  if (!hasPartBehind(context)) return undefined;
  const { parts, words } = localeVocab();
  for (const read of PERIODS) {
    const period = read(context, from);
    if (!period) continue;
    let at = from + period.len;
    if (words.get('hi')?.ofSet.has(wordAt(context, at) ?? '')) at += 1;
    const part = parts
      .get(wordAt(context, at) ?? '')
      ?.find(
        (phrase) =>
          POSTPOSED.has(phrase.lang) && phrase.words.every((word, step) => wordAt(context, at + step) === word),
      );
    const w = part && narrowWindow(context, period.w, part.part);
    if (w) return { len: at + part.words.length - from, w };
  }
  return undefined;
}

function aYearEarlier(w: TimeWindow): TimeWindow {
  const earlier = (ms: number): number => {
    const { y, m, d } = dateOf(ms);
    return ymd(y - 1, m, d);
  };
  return { ...w, from: earlier(w.from!), to: earlier(w.to!) };
}

/** "H1 2024", "6 tháng đầu năm" */
export function monthsOfYear(context: TimeContext, at: number): TimeAnswer | undefined {
  const { y } = context.today;
  const word = wordAt(context, at) ?? '';
  const half = /^h([12])$/.exec(word)?.[1];
  const halfYear = half ? yearAfter(context, at + 1) : undefined;
  if (halfYear) {
    const first = half === '1' ? 1 : 7;
    return { len: 1 + halfYear.len, w: monthsWin(halfYear.y, first, first + 6) };
  }
  const count = /^\d\d?$/.test(word) && says(context, at + 1, 'thang') ? Number(word) : 0;
  const side = wordAt(context, at + 2);
  if (count < 2 || count > 11 || (side !== 'dau' && side !== 'cuoi')) return undefined;
  if (wordAt(context, at + 3) !== 'nam') return undefined;
  const year = yearAfter(context, at + 3);
  const [first, end] = side === 'dau' ? [1, count + 1] : [13 - count, 13];
  return { len: 3 + (year?.len ?? 1), w: monthsWin(year?.y ?? y, first, end) };
}

function monthsWin(year: number, first: number, end: number): DatedWindow {
  return { kind: 'range', from: ymd(year, first, 1), to: ymd(year, end, 1), margin: 7, bound: 'between' };
}

const AFTER_THIS_MONTH = new Set(['truoc', 'roi', 'nay']);

/** The period whose part is taken. */
function periodAt(context: TimeContext, at: number, { part, lang }: PartLead): TimeAnswer | undefined {
  const { y, m } = context.today;
  const word = wordAt(context, at);
  if (says(context, at, 'the year')) return { len: 2, w: yearWin(y) };
  if (says(context, at, 'the month')) return { len: 2, w: monthWin(y, m) };
  if (says(context, at, 'the week')) return { len: 2, w: tagged(context, 'thisWeek')! };
  if (word === 'year') return { len: 1, w: yearWin(y) };
  if (word === 'month' && part !== 'mid') return { len: 1, w: monthWin(y, m) };
  const next = wordAt(context, at + 1) ?? '';
  if (word === 'nam' && !yearAfter(context, at)) return { len: 1, w: yearWin(y) };
  if (word === 'thang' && !monthAt(context, at) && !AFTER_THIS_MONTH.has(next))
    return { len: 1, w: monthWin(y, m) };
  const readers = lang
    ? [
        (context: TimeContext, at: number) => localeDate(context, at, lang),
        bareYear,
        quarter,
        decade,
        monthLoose,
        season,
        relative,
      ]
    : [quarter, decade, monthLoose, season, relative, bareYear];
  for (const read of readers) {
    const answer = read(context, at);
    if (answer) return answer;
  }
  return undefined;
}

/** "The first week of June", "last weekend of February 2026". */
export function weekOfMonth(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const ordinal = WEEK_ORD.get(wordAt(context, start) ?? '');
  const unit = wordAt(context, start + 1);
  if (ordinal === undefined || (unit !== 'week' && unit !== 'weekend')) return undefined;
  if (wordAt(context, start + 2) !== 'of') return undefined;
  const at = start + 3;
  const near = monthLoose(context, at) ?? relative(context, at);
  if (near?.w.kind !== 'month' || !isDated(near.w)) return undefined;
  const len = at + near.len - from;
  const { from: first, to: end } = near.w;
  const free = near.w.free && { free: near.w.free };
  if (unit === 'week') {
    const monday = ordinal > 0 ? first + 7 * (ordinal - 1) * DAY : end - 7 * DAY;
    return { len, w: { ...weekWin(monday), ...free } };
  }
  const saturday = first + ((6 - new Date(first).getUTCDay() + 7) % 7) * DAY;
  if (ordinal > 0) return { len, w: { ...weekendWin(saturday + 7 * (ordinal - 1) * DAY), ...free } };
  const lastDay = end - DAY;
  return { len, w: { ...weekendWin(lastDay - ((new Date(lastDay).getUTCDay() + 1) % 7) * DAY), ...free } };
}
