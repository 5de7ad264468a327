// The days of the periods that a request names: months, quarters, years, also those of schools and companies, and periods
// that are counted back from today. A period without a year is the last such one.

import { foldText } from '#shared/text/fold.ts';
import type { DateRange } from '../records/date-range.ts';
import type { PeriodMention } from '../records/request-reading.ts';
import { allMatches } from '../text/all-matches.ts';
import { TakenSpans } from '../text/taken-spans.ts';
import { EN_MONTHS } from '../time/english-times.ts';
import { cnNum } from '../time/phrase-at.ts';
import { addMonths, isoMs, ymd } from '../time/windows.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind, lexRel } from '../words/lex-readers.ts';
import { EN, lexes, TIME_WORDS, VI } from '../words/lexicons.ts';
import { detectPeriods, type Periods, periodMentions } from './periods.ts';
import { relativePhrases, relativeRe } from './relative-periods.ts';
import { detectYears } from './years.ts';

interface Month {
  y: number;
  m: number;
}

/** The first and the last month of each period that a text names with its year. */
export interface PairedPeriods {
  pts: Month[];
  ends: Month[];
}

const YEAR = '(?:19|20)\\d\\d';
const MONTH = `(?:${[...EN_MONTHS.keys()].toSorted((a, b) => b.length - a.length).join('|')})(?!\\p{L})`;
const AND = '(?:\\s?[,&/–-]\\s?|\\s(?:and|or|to|until|till|through|thru)\\s|,\\sand\\s|\\s)';
const OF_YEAR = `(?:,?\\s(?:of\\s)?(${YEAR})(?!\\d))?`;

/** Several months that share the year after the last one: "Jan, Feb and Mar 2024". */
export const MULTI_MONTH_RE = new RegExp(`(?<![\\p{L}\\p{N}])${MONTH}(?:${AND}${MONTH}){1,11}${OF_YEAR}`, 'iu');
export const QUARTER_MULTI_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])Q[1-4](?:${AND}Q?[1-4](?!\\d)){1,3}${OF_YEAR}`,
  'iu',
);

const RU_MONTHS = [
  'январ',
  'феврал',
  'март',
  'апрел',
  'ма[йяе]',
  'июн',
  'июл',
  'август',
  'сентябр',
  'октябр',
  'ноябр',
  'декабр',
];
/** Russian months with their endings; each has a group of its own. */
export const RU_MONTH_RE = new RegExp(
  `(?<!\\p{L})(?:${RU_MONTHS.map((stem) => `(${stem})`).join('|')})\\p{L}{0,2}(?!\\p{L})`,
  'giu',
);
/** "2024年3月": the year, and the month. */
export const CJK_MONTH_RE =
  /(?:((?:19|20)\d\d)\s?[年년]\s?)?(?<![\d年])(\d{1,2}|[一二三四五六七八九十]{1,2})\s?[月월]/gu;

export const LAST_MONTH_RES = ownRes('lastMonth');
export const THIS_MONTH_RES = ownRes('thisMonth');
export const LAST_YEAR_RES = ownRes('lastYear');
export const THIS_YEAR_RES = ownRes('thisYear');
export const LAST_QUARTER_RES = ownRes('lastQuarter');
export const THIS_QUARTER_RES = ownRes('thisQuarter');

const SCHOOL_YEAR =
  '(?:school\\s?year|academic\\syear|năm\\shọc|nam\\shoc|niên\\skhóa|Schuljahr|année\\sscolaire|año\\sescolar|curso\\sescolar|ano\\sletivo|anno\\sscolastico|schooljaar|rok\\sszkolny|учебн\\p{L}{2,3}\\sгод\\p{L}{0,2}|学年|學年)';
const SCHOOL_YEARS = `(${YEAR})(?:\\s?[-/–]\\s?(?:${YEAR}|\\d\\d))?`;
/** A school year with the calendar year in which it begins. */
export const SCHOOL_YEAR_RE = new RegExp(
  `${SCHOOL_YEAR}\\s?${SCHOOL_YEARS}|${SCHOOL_YEARS}\\s?${SCHOOL_YEAR}`,
  'iu',
);
export const THIS_SCHOOL_YEAR_RES: readonly RegExp[] = [
  /(?<!\p{L})(?:this|current)\s(?:school|academic)\s?year/iu,
  /(?:năm\shọc|nam\shoc)\s(?:này|nay|hiện\stại)/iu,
];
export const LAST_SCHOOL_YEAR_RES: readonly RegExp[] = [
  /(?<!\p{L})(?:last|past|previous)\s(?:school|academic)\s?year/iu,
  /(?:năm\shọc|nam\shoc)\s(?:trước|truoc|ngoái|ngoai|vừa\srồi|rồi)/iu,
];

const FISCAL_YEAR =
  '(?:fiscal\\syear|financial\\syear|tax\\syear|fy|năm\\stài\\schính|nam\\stai\\schinh|Geschäftsjahr|exercice\\sfiscal|año\\sfiscal|ano\\sfiscal|anno\\sfiscale|boekjaar)';
/** A fiscal year: "last" or "this" before it, its year after it or before it. */
export const FISCAL_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:(last|past|previous|this|current)\\s)?(?:${FISCAL_YEAR}\\s?['’]?(${YEAR}|\\d\\d)?(?!\\d)|(${YEAR})\\s${FISCAL_YEAR})(?!\\p{L})`,
  'iu',
);
/** Japan's fiscal year, by its year or by "this" and "last". */
export const NENDO_RE = /(?:((?:19|20)\d\d)|([今本当昨去前]))年?度/u;
/** "The last 3 months", "90 ngày qua": the count and the unit. */
export const ROLLING_RE =
  /(?<!\p{L})(?:(?:last|past|previous|trailing)\s(\d{1,3}|two|three|four|five|six|nine|ten|twelve|couple\sof|couple)\s(day|week|month|quarter|year)s?(?!\p{L})|(\d{1,3})\s(ngày|ngay|tuần|tuan|tháng|thang|quý|quy|năm|nam)\s(?:gần\s(?:đây|nhất)|gan\s(?:day|nhat)|vừa\s(?:qua|rồi)|vua\s(?:qua|roi)|qua)(?!\p{L}))/iu;
export const YTD_RE =
  /(?<!\p{L})(?:year[\s-]to[\s-]date|ytd|so\sfar\sthis\syear|since\s(?:the\s)?(?:start|beginning)\sof\s(?:the|this)\syear|từ\sđầu\snăm(?:\s(?:đến|tới)\snay)?|tu\sdau\snam(?:\sden\snay)?)(?!\p{L})/iu;
export const YEAR_AFTER_RE = new RegExp(
  `^(?:\\s?[/.,-]\\s?|\\s)?(?:(?:of|năm|nam|de|del)\\s)?(${YEAR})(?!\\d)`,
  'iu',
);
export const YEAR_BEFORE_RE = new RegExp(`(?<!\\d)(${YEAR})(?:\\s?[/.,-]\\s?|\\s)?$`, 'u');

/** All patterns of this reader, to be made ready before the first ask. */
export const PERIOD_RANGE_RES: readonly RegExp[] = [
  MULTI_MONTH_RE,
  RU_MONTH_RE,
  CJK_MONTH_RE,
  ...LAST_MONTH_RES,
  ...THIS_MONTH_RES,
  ...LAST_YEAR_RES,
  ...THIS_YEAR_RES,
  ...LAST_QUARTER_RES,
  ...THIS_QUARTER_RES,
  QUARTER_MULTI_RE,
  SCHOOL_YEAR_RE,
  ...THIS_SCHOOL_YEAR_RES,
  ...LAST_SCHOOL_YEAR_RES,
  FISCAL_RE,
  NENDO_RE,
  ROLLING_RE,
  YTD_RE,
  YEAR_AFTER_RE,
  YEAR_BEFORE_RE,
];

const AFTER_REACH = 16;
const BEFORE_REACH = 12;

/** The requested months and quarters with the years written beside them; nothing when one of them has none. */
export function pairedPeriods(
  text: string,
  months: readonly number[],
  quarters: readonly number[],
): PairedPeriods | undefined {
  const mentions = periodMentions(text).filter(({ kind, value }) =>
    (kind === 'month' ? months : quarters).includes(value),
  );
  const years = mentions.map((mention) => yearBeside(text, mention));
  if (mentions.length === 0 || years.includes(undefined)) return undefined;
  const isNamed = (kind: PeriodMention['kind'], value: number): boolean =>
    mentions.some((mention) => mention.kind === kind && mention.value === value);
  if (!months.every((month) => isNamed('month', month))) return undefined;
  if (!quarters.every((quarter) => isNamed('quarter', quarter))) return undefined;
  return {
    pts: mentions.map((mention, at) => ({ y: years[at]!, m: firstMonth(mention) })),
    ends: mentions.map((mention, at) => ({ y: years[at]!, m: lastMonth(mention) })),
  };
}

function yearBeside(text: string, { start, end, year }: PeriodMention): number | undefined {
  const written =
    YEAR_AFTER_RE.exec(text.slice(end, end + AFTER_REACH))?.[1] ??
    YEAR_BEFORE_RE.exec(text.slice(Math.max(0, start - BEFORE_REACH), start))?.[1];
  return year ?? (written ? Number(written) : undefined);
}

function firstMonth({ kind, value }: Pick<PeriodMention, 'kind' | 'value'>): number {
  return kind === 'month' ? value : 3 * value - 2;
}

function lastMonth({ kind, value }: Pick<PeriodMention, 'kind' | 'value'>): number {
  return kind === 'month' ? value : 3 * value;
}

/** The days of the periods in a text, or nothing when it names none or bounds them on one side only. */
export function detectPeriodRange(text: string, now: Date, fyStartMonth: number): DateRange | undefined {
  const present: Present = { y: now.getFullYear(), m: now.getMonth() + 1, d: now.getDate() };
  const ofYear = schoolYear(text, present) ?? nendo(text, present) ?? fiscalYear(text, present, fyStartMonth);
  if (ofYear) return ofYear;
  const counted = rolling(text, present);
  if (counted) return counted;

  const locales = askLocales(text);
  const folded = foldText(text);
  const mentions = allMentions(text, locales);
  if (mentions.length < 2 && isBounded(folded, locales)) return undefined;
  const years = detectYears(text, now, locales);
  if (mentions.length > 0) {
    const asked = detectPeriods(text, now, locales);
    const paired = pairedPeriods(text, asked.months, asked.quarters);
    return paired ? covering(paired) : ofMentions({ text, mentions, asked, years, present });
  }

  const says = (slot: string, patterns: readonly RegExp[]): boolean =>
    patterns.some((pattern) => pattern.test(text)) ||
    lexes(locales).some((lexicon) => lexRel(lexicon, slot, folded).length > 0);
  const quarter = 3 * Math.ceil(present.m / 3) - 2;
  const month = addMonths(present.y, present.m, -1);
  const before = addMonths(present.y, quarter, -3);
  if (says('lastMonth', LAST_MONTH_RES)) return months(month, month);
  if (says('thisMonth', THIS_MONTH_RES)) return months(present, present);
  if (says('lastQuarter', LAST_QUARTER_RES)) return months(before, addMonths(before.y, before.m, 2));
  if (says('thisQuarter', THIS_QUARTER_RES)) {
    return months({ y: present.y, m: quarter }, { y: present.y, m: quarter + 2 });
  }
  if (says('lastYear', LAST_YEAR_RES)) years.push(present.y - 1);
  if (says('thisYear', THIS_YEAR_RES)) years.push(present.y);
  if (years.length === 0) return undefined;
  return months({ y: Math.min(...years), m: 1 }, { y: Math.max(...years), m: 12 });
}

interface Present extends Month {
  d: number;
}

function months(first: Month, last: Month): DateRange {
  return { from: isoMs(ymd(first.y, first.m, 1)), to: isoMs(ymd(last.y, last.m + 1, 0)) };
}

/** School years run from August to July. */
const SCHOOL_START = 8;
const NENDO_START = 4;

function schoolYear(text: string, { y, m }: Month): DateRange | undefined {
  const [, after, before] = SCHOOL_YEAR_RE.exec(text) ?? [];
  const present = m >= SCHOOL_START ? y : y - 1;
  const first =
    after || before
      ? Number(after ?? before)
      : LAST_SCHOOL_YEAR_RES.some((pattern) => pattern.test(text))
        ? present - 1
        : THIS_SCHOOL_YEAR_RES.some((pattern) => pattern.test(text))
          ? present
          : undefined;
  return first === undefined ? undefined : twelveMonths({ y: first, m: SCHOOL_START });
}

function nendo(text: string, { y, m }: Month): DateRange | undefined {
  const match = NENDO_RE.exec(text);
  if (!match) return undefined;
  const [, year, word] = match;
  const present = m >= NENDO_START ? y : y - 1;
  const first = year ? Number(year) : present - ('昨去前'.includes(word!) ? 1 : 0);
  return twelveMonths({ y: first, m: NENDO_START });
}

const FISCAL_YEARS = new RegExp(FISCAL_RE.source, 'giu');
/** "FY2023 and 2024", "FY23-25" */
const MORE_YEARS = new RegExp(
  `[-–/](\\d\\d)(?![\\d/.–-])|(?:\\s?[-–/,&]\\s?|\\s(?:and|or|to|và|đến)\\s)(${YEAR})(?!\\d)`,
  'iuy',
);

/** A fiscal year bears the year in which it ends. */
function fiscalYear(text: string, { y, m }: Month, startMonth: number): DateRange | undefined {
  const present = startMonth > 1 && m >= startMonth ? y + 1 : y;
  const years = allMatches(FISCAL_YEARS, text).flatMap(({ 0: match, 1: word, 2: after, 3: before, index }) => {
    const written = after ?? before;
    if (written) return [written, ...(after ? yearsFrom(text, index + match.length) : [])].map(fullYear);
    return word ? [/^(?:this|current)$/i.test(word) ? present : present - 1] : [];
  });
  if (years.length === 0) return undefined;
  const quarters = periodMentions(text).flatMap(({ kind, value }) => (kind === 'quarter' ? [value] : []));
  const monthOf = (year: number, month: number): Month =>
    addMonths(startMonth > 1 ? year - 1 : year, startMonth, month);
  return months(
    monthOf(Math.min(...years), 3 * Math.min(...(quarters.length > 0 ? quarters : [1])) - 3),
    monthOf(Math.max(...years), 3 * Math.max(...(quarters.length > 0 ? quarters : [4])) - 1),
  );
}

function yearsFrom(text: string, at: number): string[] {
  MORE_YEARS.lastIndex = at;
  const more = MORE_YEARS.exec(text);
  return more ? [(more[1] ?? more[2])!, ...yearsFrom(text, at + more[0].length)] : [];
}

function fullYear(digits: string): number {
  return Number(digits.length === 2 ? `20${digits}` : digits);
}

function twelveMonths(first: Month): DateRange {
  return months(first, addMonths(first.y, first.m, 11));
}

const COUNTS: Readonly<Record<string, number>> = {
  two: 2,
  couple: 2,
  'couple of': 2,
  three: 3,
  four: 4,
  five: 5,
  six: 6,
  nine: 9,
  ten: 10,
  twelve: 12,
};
const DAYS: Readonly<Record<string, number>> = { day: 1, ngay: 1, week: 7, tuan: 7 };
const MONTHS: Readonly<Record<string, number>> = { month: 1, thang: 1, quarter: 3, quy: 3, year: 12, nam: 12 };

/** Periods that end today. */
function rolling(text: string, { y, m, d }: Present): DateRange | undefined {
  const today = isoMs(ymd(y, m, d));
  if (YTD_RE.test(text)) return { from: isoMs(ymd(y, 1, 1)), to: today };
  const [, said, unit, digits, viUnit] = ROLLING_RE.exec(text) ?? [];
  const name = foldText(unit ?? viUnit ?? '');
  const word = (said ?? digits ?? '').toLowerCase();
  const count = COUNTS[word] ?? Number(word);
  if (!name || !count) return undefined;
  if (DAYS[name]) return { from: isoMs(ymd(y, m, d - count * DAYS[name])), to: today };
  const first = addMonths(y, m, -count * MONTHS[name]!);
  // The 31st of a shorter month is its last day.
  const lastDay = new Date(ymd(first.y, first.m + 1, 0)).getUTCDate();
  return { from: isoMs(ymd(first.y, first.m, Math.min(d, lastDay))), to: today };
}

/** "From" alone begins nothing: what is from March was made in March. */
const NO_BOUND = new Set([
  'from',
  'by',
  'following',
  'starting',
  'từ',
  'đến',
  'tới',
  'với',
  'von',
  'de',
  'da',
  'с',
  'со',
  'по',
  'в',
]);

/** Whether a text says "before" or "since" in its language. */
function isBounded(folded: string, locales: readonly string[]): boolean {
  return [...new Set([EN, VI, ...lexes(locales)])].some((lexicon) => {
    const { before, after } = TIME_WORDS[lexicon.id]!;
    const words = [...before, ...after].filter((word) => !NO_BOUND.has(word));
    return lexFind(lexicon, 'time.bounds', words, folded).length > 0;
  });
}

/** "Tháng 7, 8 và 9" */
const VI_MONTHS =
  /(?<!\p{L})(?:tháng|thang|thg)\s\d{1,2}(?:(?:\s?[,–-]\s?|\s(?:và|va|đến|den|tới|toi)\s)\d{1,2}(?![\d/])){1,11}/giu;

/** Months and quarters in the order of the text, each once. */
function allMentions(text: string, locales: readonly string[]): PeriodMention[] {
  const found = [...periodMentions(text, locales)];
  const add = (start: number, length: number, value: number, year?: string): void => {
    if (value >= 1 && value <= 12) {
      found.push({ start, end: start + length, kind: 'month', value, ...(year && { year: Number(year) }) });
    }
  };
  for (const match of text.matchAll(VI_MONTHS)) {
    for (const number of match[0].matchAll(/\d{1,2}/g)) {
      add(match.index + number.index, number[0].length, Number(number[0]));
    }
  }
  if (/[年月월]/.test(text)) {
    for (const match of text.matchAll(CJK_MONTH_RE)) {
      add(match.index, match[0].length, cnNum(match[2]!) ?? 0, match[1]);
    }
  }
  if (/\p{Script=Cyrillic}/u.test(text)) {
    for (const match of text.matchAll(RU_MONTH_RE)) {
      add(match.index, match[0].length, match.slice(1).findIndex((stem) => stem !== undefined) + 1);
    }
  }
  // Of two that found the same words, the one with a year knows more.
  found.sort((a, b) => Number(b.year !== undefined) - Number(a.year !== undefined));
  const taken = new TakenSpans(text.length);
  return found.filter(({ start, end }) => taken.take(start, end)).sort((a, b) => a.start - b.start);
}

interface AskedPeriods {
  text: string;
  mentions: readonly PeriodMention[];
  /** Also those that are meant by "last month". */
  asked: Periods;
  years: readonly number[];
  present: Present;
}

function ofMentions({ text, mentions, asked, years, present }: AskedPeriods): DateRange {
  const shared = MULTI_MONTH_RE.exec(text)?.[1] ?? QUARTER_MULTI_RE.exec(text)?.[1];
  const only = shared ? Number(shared) : years.length === 1 ? years[0] : undefined;
  const said = mentions.map((mention) => yearBeside(text, mention));
  // Read from the end: "November to February 2026" begins in the year before.
  let later: Month | undefined;
  const found: { first: Month; last: Month }[] = [];
  for (const [at, mention] of [...mentions.entries()].toReversed()) {
    const m = firstMonth(mention);
    let y = said[at];
    if (y === undefined) {
      const isOfLater = later !== undefined;
      y = isOfLater ? later!.y : (only ?? (m <= present.m ? present.y : present.y - 1));
      if (isOfLater && m > later!.m) y -= 1;
    }
    later = { y, m };
    found.push({ first: later, last: { y, m: lastMonth(mention) } });
  }
  // "January 2025 and last month"
  for (const kind of ['month', 'quarter'] as const) {
    const named = mentions.filter((mention) => mention.kind === kind).map(({ value }) => value);
    for (const value of asked[`${kind}s`].filter((one) => !named.includes(one))) {
      const m = firstMonth({ kind, value });
      const y = m <= present.m ? present.y : present.y - 1;
      found.push({ first: { y, m }, last: { y, m: lastMonth({ kind, value }) } });
    }
  }
  return covering({ pts: found.map(({ first }) => first), ends: found.map(({ last }) => last) });
}

/** From the first of them to the end of the last one. */
function covering({ pts, ends }: PairedPeriods): DateRange {
  const ordered = (a: Month, b: Month): number => a.y - b.y || a.m - b.m;
  return months(pts.toSorted(ordered)[0]!, ends.toSorted(ordered).at(-1)!);
}

/** What English and Vietnamese say for a relative period, a pattern each. */
function ownRes(slot: string): readonly RegExp[] {
  const phrases = relativePhrases(slot);
  const english = new Set(EN.rel[slot]);
  return [phrases.filter((phrase) => english.has(phrase)), phrases.filter((phrase) => !english.has(phrase))]
    .filter((list) => list.length > 0)
    .map((list) => relativeRe(list));
}
