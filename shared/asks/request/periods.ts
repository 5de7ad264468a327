// The months and quarters that an ask names, as a set and where they stand.

import { foldText } from '#shared/text/fold.ts';
import type { PeriodMention } from '../records/request-reading.ts';
import { allMatches } from '../text/all-matches.ts';
import { genericPeriods } from './generic-words.ts';
import { EN_MONTH_RE, enMonthCounts, monthOfEnWord } from './month-words.ts';
import { type RelativePeriod, relativePeriods } from './relative-periods.ts';

/**
 * Both lists are free of duplicates, and empty where the text names nothing of the kind.
 */
export interface Periods {
  months: number[];
  quarters: number[];
}

/**
 * Names stand in lower case because viMonth compares lowered text with them. A month with several
 * names has an entry for each, as "tư" and "bốn" for 4.
 */
const VI_MONTHS =
  'giêng:1|một:1|hai:2|ba:3|tư:4|bốn:4|năm:5|sáu:6|bảy:7|bẩy:7|tám:8|chín:9|mười:10|mười một:11|mười hai:12|chạp:12';

/** The names that follow "tháng", with their months. */
export const VI_MONTH_WORDS: readonly (readonly [name: string, month: number])[] = VI_MONTHS.split('|').flatMap(
  (entry) => {
    const [name, month] = entry.split(':');
    // The Set keeps one entry where folding leaves a name as it is.
    return [...new Set([name!, foldText(name!)])].map((form) => [form, Number(month)] as const);
  },
);

/**
 * Longer names come first, since an alternation takes the first that fits: "mười" ahead of "mười
 * một" would read "tháng mười một" as month 10 instead of 11.
 */
const viNames = VI_MONTH_WORDS.map(([name]) => name.replace(' ', '\\s+'))
  .toSorted((a, b) => b.length - a.length)
  .join('|');
/** "Tháng năm ngoái" are months of last year, not May. */
export const VI_MONTH_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:tháng|thang|thg)\\s{0,3}(?:(\\d{1,2})(?!\\d)|(${viNames})(?![\\p{L}\\p{N}])(?!\\s+(?:ngoái|ngoai|trước|truoc|nay|này|rồi|roi|qua)(?!\\p{L})))`,
  'giu',
);

/**
 * An accented letter with at most three letters after it, or one of the listed plain words, marks
 * the word before "T12" as Vietnamese. So "lương T12" names month 12, and "my T4 slip" nothing.
 */
const VI_WORD_BEFORE =
  '(?:[ăâđêôơưàáảãạằắẳẵặầấẩẫậèéẻẽẹềếểễệìíỉĩịòóỏõọồốổỗộờớởỡợùúủũụừứửữựỳýỷỹỵ]\\p{L}{0,3}|(?<!\\p{L})(?:don|luong|ke|dien|nuoc|nha|phong|anh|tien|dong|cao))';
/** "T9": elsewhere than beside Vietnamese words or a year it is a tax slip, or a thing's name. */
export const T_MONTH_RE = new RegExp(
  `(?<![\\p{L}\\p{N}])T(\\d{1,2})(?![\\p{L}\\p{N}])(?:(?<=${VI_WORD_BEFORE}\\s{1,2}T\\d{1,2})|(?=[/.-]\\d|\\s{1,2}(?:năm|nam)(?!\\p{L})))`,
  'giu',
);
/**
 * The character before may not be a digit, slash, dot or hyphen, so "12/09/2024" yields no month.
 * "13/2024" does match and is dropped later by the range check in ownMentions.
 */
export const MM_YYYY_RE = /(?<![\p{L}\p{N}/.-])(\d{1,2})[/.-]((?:19|20)\d\d)(?![\p{N}/-])/gu;
export const Q_RE = /(?<![\p{L}\p{N}])Q\s?([1-4])(?![\p{L}\p{N}])/giu;
export const QUARTER_NUM_RE = /(?<!\p{L})(?:quarter|qtr)\.?\s{0,3}([1-4])(?![\p{L}\p{N}])/giu;
export const QUARTER_ORD_RE =
  /(?<![\p{L}\p{N}])(first|second|third|fourth|1st|2nd|3rd|4th)\s{1,3}(?:quarter|qtr)(?!\p{L})/giu;
/**
 * The groups are digit, Roman numeral and word. A match fills one of them, and ownMentions asks
 * them in this order.
 */
export const VI_QUARTER_RE =
  /(?<!\p{L})(?:quý|quí|quy|qui)\s{0,3}(?:([1-4])|(iv|i{1,3})|(một|nhất|hai|ba|bốn|tư|mot|nhat|bon|tu))(?![\p{L}\p{N}])/giu;

/**
 * These patterns carry no flag "g", so test() keeps no position from one ask to the next.
 */
export const REL_MONTH_RES: readonly RelativePeriod[] = relativePeriods('Month');
export const REL_QUARTER_RES: readonly RelativePeriod[] = relativePeriods('Quarter');

/**
 * Keys are in lower case, so a match has to be lowered before it is looked up.
 */
export const ORD_EN = numbered('first|1st;second|2nd;third|3rd;fourth|4th');
export const ROMAN = numbered('i;ii;iii;iv');
export const VI_NUM = numbered('một|nhất|mot|nhat;hai;ba;bốn|tư|bon|tu');

/** Where a text names months and quarters; those of the given languages only where nothing of the kind was found. */
export function periodMentions(text: string, locales: readonly string[] = []): PeriodMention[] {
  const mentions = ownMentions(text);
  // The caller gives no present here, so a fixed date is passed and just the mentions are taken
  // from the result.
  for (const { start, end, kind, value } of genericPeriods(text, new Date(0), locales).mentions) {
    // Ends are exclusive: spans 0 to 5 and 5 to 9 touch without overlapping, and both stay. Only
    // the same kind counts as known, and mentions added by this loop count too.
    const isKnown = mentions.some((other) => other.kind === kind && start < other.end && other.start < end);
    if (!isKnown) mentions.push({ start, end, kind, value });
  }
  return mentions;
}

/** The months and quarters that a text names or means by "last month", in ascending order. */
export function detectPeriods(text: string, now: Date = new Date(), locales: readonly string[] = []): Periods {
  const mentions = ownMentions(text);
  const generic = genericPeriods(text, now, locales);
  const named = (kind: PeriodMention['kind']): number[] =>
    mentions.filter((mention) => mention.kind === kind).map(({ value }) => value);
  // The present counts from 0 and the result from 1. Adding count first keeps the remainder from
  // going negative: last month in January is (0 - 1 + 12) % 12 + 1 = 12.
  const meant = (pairs: readonly RelativePeriod[], present: number, count: number): number[] =>
    pairs.filter(([re]) => re.test(text)).map(([, offset]) => ((present + offset + count) % count) + 1);
  const month = now.getMonth();
  return {
    months: ascending([...named('month'), ...meant(REL_MONTH_RES, month, 12), ...generic.months]),
    quarters: ascending([
      ...named('quarter'),
      ...meant(REL_QUARTER_RES, Math.floor(month / 3), 4),
      ...generic.quarters,
    ]),
  };
}

/** The mentions of English and Vietnamese; two patterns may find the same one. */
function ownMentions(text: string): PeriodMention[] {
  const mentions: PeriodMention[] = [];
  const collect = (
    re: RegExp,
    kind: PeriodMention['kind'],
    numberIn: (match: RegExpExecArray) => number | undefined,
    yearOf?: (match: RegExpExecArray) => number,
  ): void => {
    for (const match of allMatches(re, text)) {
      const value = numberIn(match) ?? 0;
      // The patterns accept any two digits, so "T13" after a Vietnamese word gets this far and is
      // dropped here, as is the 0 of a word without a number.
      if (value < 1 || value > (kind === 'month' ? 12 : 4)) continue;
      const end = match.index + match[0].length;
      // Patterns that read no year leave the key out instead of setting it to undefined.
      mentions.push({ start: match.index, end, kind, value, ...(yearOf && { year: yearOf(match) }) });
    }
  };
  const number = (match: RegExpExecArray): number => Number(match[1]);
  // A word such as "may" in "this may help" is refused by enMonthCounts; the 0 makes collect skip
  // it.
  collect(EN_MONTH_RE, 'month', (match) => (enMonthCounts(text, match) ? monthOfEnWord(match[1]!) : 0));
  collect(VI_MONTH_RE, 'month', ([, digits, name]) => (digits ? Number(digits) : viMonth(name)));
  collect(T_MONTH_RE, 'month', number);
  collect(MM_YYYY_RE, 'month', number, ([, , year]) => Number(year));
  collect(Q_RE, 'quarter', number);
  collect(QUARTER_NUM_RE, 'quarter', number);
  collect(QUARTER_ORD_RE, 'quarter', ([, ordinal]) => ORD_EN.get(ordinal!.toLowerCase()));
  collect(VI_QUARTER_RE, 'quarter', ([, digit, roman, word]) =>
    digit ? Number(digit) : (ROMAN.get(roman?.toLowerCase() ?? '') ?? VI_NUM.get(word?.toLowerCase() ?? '')),
  );
  return mentions;
}

function viMonth(name = ''): number | undefined {
  // VI_MONTH_RE lets any run of white space stand inside "mười một", while the table holds a
  // single space.
  const word = name.toLowerCase().replace(/\s+/g, ' ');
  return VI_MONTH_WORDS.find(([known]) => known === word)?.[1];
}

function ascending(values: readonly number[]): number[] {
  // Without the comparator numbers would sort as text, with 12 before 5. The spread makes a new
  // array, so the input keeps its order.
  return [...new Set(values)].sort((a, b) => a - b);
}

/** Words to their numbers; the lists of 1, 2 and so on stand between ";". */
function numbered(lists: string): ReadonlyMap<string, number> {
  // The place of a list gives its number: "third|3rd" stands at index 2, so both words map to 3.
  return new Map(
    lists.split(';').flatMap((words, at) => words.split('|').map((word): [string, number] => [word, at + 1])),
  );
}
