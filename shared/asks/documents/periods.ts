// The months and quarters that a document is for: by its file name, or by the head of its text. "Invoice 0927 (Sept 2025)"
// is of September, a form "Rev. October 2018" isn't of that October, and the questions Q1 to Q9 are no quarters.

import { enMonthCounts, monthOfEnWord } from '../request/month-words.ts';
import { allMatches } from '../text/all-matches.ts';
import { EN_MONTHS } from '../time/english-times.ts';

export interface DocumentPeriod {
  month?: number;
  quarter?: number;
  year?: number;
  /** Where it was read. */
  src: 'name' | 'text';
}

export interface PeriodReading {
  periods: DocumentPeriod[];
  years: number[];
}

export interface PeriodPattern {
  re: RegExp;
  read: (match: RegExpExecArray) => Omit<DocumentPeriod, 'src'>;
  /** Refuses a match that means something else. */
  keep?: (match: RegExpExecArray, text: string) => boolean;
}

export const MIN_DOC_YEAR = 1990;
/** How much of a text is its head. */
export const CHECK_HEADER_CHARS = 3000;
const MAX_SPAN = 20;

const YEAR = '(?:19|20)\\d\\d';
export const MONTHS = [...EN_MONTHS.keys()].toSorted((a, b) => b.length - a.length).join('|');
/** What stands between the words of a file name. */
const GAP = "[\\s_.,’'-]{0,3}";

/** "No. 09/2025" is a number. */
export const NUM_BEFORE_RE = /(?<!\p{L})(?:no|nr|num|number|ref|id|số|so|mã|ma|#|№)[.:\s_#-]{0,3}$/iu;
/** "09/2025/HĐ-LĐ" as well. */
export const NUM_AFTER_RE = /^\s?[/-]\s?(?:\p{L}{1,6}|\d{3,})/u;
/** "Grade 9 2024" is a class, and no September. */
export const GRADE_CUE_BEFORE_RE =
  /(?<!\p{L})(?:grade|class|year|lớp|lop|khối|khoi|chapter|chương|unit|bài|bai|part|phần|tập|vol|version|ver|v|bản)[\s_.-]{0,3}$/iu;
/** So is a form: "W-9 2024". "T-9 2024" is September in Vietnamese. */
const FORM_BEFORE_RE = /(?<![\p{L}\p{N}])[a-su-z]-$/iu;

const isNoNumber = (match: RegExpExecArray, text: string): boolean => {
  const before = text.slice(Math.max(0, match.index - 16), match.index);
  const end = match.index + match[0].length;
  return (
    !NUM_BEFORE_RE.test(before) &&
    !GRADE_CUE_BEFORE_RE.test(before) &&
    !FORM_BEFORE_RE.test(before) &&
    !NUM_AFTER_RE.test(text.slice(end, end + 10))
  );
};
/** An English month word that is no name: with a year it is a month in any case. */
const isMonth = (match: RegExpExecArray, text: string): boolean =>
  match[2] !== undefined || enMonthCounts(text.replaceAll('_', ' '), match);

const NAME_LEAD = '(?<![\\p{L}\\p{N}])';

export const NAME_PATTERNS: readonly PeriodPattern[] = [
  // 2025-09, 2025_09_15, 20250915
  {
    re: new RegExp(`(?<!\\d)(${YEAR})[-_. ](\\d\\d)(?!\\d)`, 'gu'),
    read: ([, year, month]) => ({ month: Number(month), year: Number(year) }),
  },
  {
    re: new RegExp(`(?<!\\d)(${YEAR})(0[1-9]|1[0-2])(?:0[1-9]|[12]\\d|3[01])(?!\\d)`, 'gu'),
    read: ([, year, month]) => ({ month: Number(month), year: Number(year) }),
  },
  // 09-2025, 15.09.2025; of 05-09-2025 nobody knows the month
  {
    re: new RegExp(`(?<![\\p{L}\\d])(?:(\\d{1,2})[-_.])?(\\d{1,2})[-_. ](${YEAR})(?!\\d)`, 'gu'),
    read: ([, first, second, year]) => {
      const isMonthFirst = first !== undefined && Number(second) > 12;
      return { month: Number(isMonthFirst ? first : second), year: Number(year) };
    },
    keep: (match, text) =>
      isNoNumber(match, text) && !(Number(match[1]) <= 12 && Number(match[2]) <= 12 && match[1] !== match[2]),
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(${MONTHS})${GAP}(?:\\d{1,2}(?:st|nd|rd|th)?${GAP}(?=${YEAR}))?(${YEAR}|(?<=['’])\\d\\d)?(?![\\p{L}\\p{N}])`,
      'giu',
    ),
    read: ([, name, year]) => ({ month: monthOfEnWord(name!), ...yearOf(year) }),
    keep: isMonth,
  },
  {
    re: new RegExp(`(?<!\\d)(${YEAR})${GAP}(${MONTHS})(?![\\p{L}])`, 'giu'),
    read: ([, year, name]) => ({ month: monthOfEnWord(name!), year: Number(year) }),
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(?:tháng|thang|thg)${GAP}(\\d{1,2})(?!\\d)(?:${GAP}/?(?:(?:năm|nam)${GAP})?(${YEAR})(?!\\d))?`,
      'giu',
    ),
    read: ([, month, year]) => ({ month: Number(month), ...yearOf(year) }),
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(?:Q|quarter|qtr|quý|quí|quy)${GAP}([1-4])(?!\\d)(?:${GAP}(?:FY|(?:năm|nam)${GAP})?(${YEAR}|(?<=['’])\\d\\d)(?!\\d))?`,
      'giu',
    ),
    read: ([, quarter, year]) => ({ quarter: Number(quarter), ...yearOf(year) }),
  },
  {
    re: new RegExp(`(?<!\\d)(${YEAR})${GAP}Q([1-4])(?![\\p{L}\\p{N}])`, 'giu'),
    read: ([, year, quarter]) => ({ quarter: Number(quarter), year: Number(year) }),
  },
];

/** "T9-2025", "T9.25" */
export const T_MONTH_YEAR_RE = new RegExp(`${NAME_LEAD}T(\\d{1,2})[-_./ ](${YEAR}|\\d\\d)(?!\\d)`, 'giu');
/** "T9" alone, which only the names of money papers mean as a month. */
export const T_MONTH_RE = new RegExp(
  `${NAME_LEAD}T(\\d{1,2})(?![\\p{L}\\p{N}])(?![-_./ ](?:${YEAR}|\\d\\d)(?!\\d))`,
  'giu',
);
export const MONEY_NAME_RE =
  /(?<!\p{L})(?:lương|luong|hóa[\s_-]?đơn|hoá[\s_-]?đơn|hoa[\s_-]?don|sao[\s_-]?kê|sao[\s_-]?ke|bảng[\s_-]?kê|bang[\s_-]?ke|bảng[\s_-]?công|bang[\s_-]?cong|tiền|tien|thuế|thue|phí|phi|phiếu|phieu|thu[\s_-]?chi|payslip|payroll|invoice|statement)(?!\p{L})/iu;

export const NAME_YEAR_RE = new RegExp(`(?<!\\d)(${YEAR})(?!\\d)`, 'gu');
export const NUMBER_CUE_BEFORE_RE = /(?<!\p{L})(?:no|nr|num|number|ref|id|số|so|mã|ma)[.:\s_-]{0,3}$|#\s?$/iu;
export const NAME_SPAN_RE = new RegExp(
  `(?<![\\d-])(${YEAR})\\s?[-–_/]\\s?(${YEAR}|1[3-9]|[2-9]\\d)(?![\\d-])`,
  'gu',
);

/** What a head has that looks like a period, and is none: revisions of forms, copyrights, addresses and telephones. */
export const NOISE_RES: readonly RegExp[] = [
  /\(?\s?(?<!\p{L})rev(?:ised|ision)?\.?\s{0,2}(?:\p{L}{3,9}\.?\s{1,2}|\d{1,2}[-/])?(?:\d{1,2},\s)?(?:19|20)\d\d\)?/giu,
  /(?:©|\(c\)|copyright)\s{0,2}(?:©\s{0,2})?(?:19|20)\d\d(?:\s?[-–]\s?(?:19|20)\d\d)?/giu,
  /(?:https?:\/\/|www\.)\S{1,300}/giu,
  /(?<!\S)[^\s@]{1,64}@\S{1,200}/gu,
  /(?<!\p{L})(?:tel|phone|fax|hotline|điện\s{1,2}thoại|đt)[.:\s]{0,3}[\d\s().+-]{7,24}/giu,
];

/** Shows that quarters are spoken of. */
export const QUARTER_CUE_RE =
  /(?<!\p{L})(?:quarter(?:ly|s)?|qtr|fiscal|fy\s?\d\d|earnings|revenue|results|forecast|okrs?|budget|quý|quí|doanh\s{1,2}thu)(?!\p{L})/iu;
export const BARE_Q_RE = /(?<![\p{L}\p{N}])Q\s?(\d{1,2})(?![\p{L}\p{N}])/gu;

/** Whether "Q2" is a quarter in a head, and not a question. The second capture is a year, or the word for it. */
export function bareQuarterIsQuarter(match: RegExpExecArray, head: string): boolean {
  if (match[2] !== undefined) return true;
  const end = match.index + match[0].length;
  if (/^\s{0,9}[.):]/.test(head.slice(end, end + 10))) return false;
  const numbers = new Set(allMatches(BARE_Q_RE, head).map(([, number]) => number));
  if (numbers.has('1') && numbers.has('2')) return false;
  return QUARTER_CUE_RE.test(head);
}

export const TEXT_PATTERNS: readonly PeriodPattern[] = [
  {
    re: new RegExp(
      `${NAME_LEAD}(${MONTHS})\\.?\\s{1,3}(?:\\d{1,2}(?:st|nd|rd|th)?,?\\s{1,3})?(${YEAR})(?!\\d)`,
      'giu',
    ),
    read: ([, name, year]) => ({ month: monthOfEnWord(name!), year: Number(year) }),
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(?:tháng|thang)\\s{0,3}(\\d{1,2})(?!\\d)(?:\\s{0,3}(?:/|năm|nam)\\s{0,3}(${YEAR})(?!\\d))?`,
      'giu',
    ),
    read: ([, month, year]) => ({ month: Number(month), ...yearOf(year) }),
  },
  {
    re: new RegExp(`(?<![\\p{L}\\p{N}/.-])(\\d{1,2})[/.-](${YEAR})(?![\\p{N}])`, 'gu'),
    read: ([, month, year]) => ({ month: Number(month), year: Number(year) }),
    keep: isNoNumber,
  },
  {
    re: new RegExp(
      `${NAME_LEAD}Q\\s?([1-4])(?:[\\s/'’-]{0,2}(?:FY\\s?)?(${YEAR}|\\d\\d|quarter))?(?![\\p{L}\\p{N}])`,
      'gu',
    ),
    read: ([, quarter, year]) => ({ quarter: Number(quarter), ...yearOf(year) }),
    keep: bareQuarterIsQuarter,
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(?:quý|quí)\\s{0,3}(?:([1-4])|(iv|i{1,3}))(?![\\p{L}\\p{N}])(?:\\s{0,3}(?:/|năm)?\\s{0,3}(${YEAR})(?!\\d))?`,
      'giu',
    ),
    read: ([, digit, roman, year]) => ({
      quarter: digit ? Number(digit) : ['i', 'ii', 'iii', 'iv'].indexOf(roman!.toLowerCase()) + 1,
      ...yearOf(year),
    }),
  },
  {
    re: new RegExp(
      `${NAME_LEAD}(first|second|third|fourth|1st|2nd|3rd|4th)\\s{1,3}quarter(?:\\s{1,3}(?:of\\s{1,3}|fiscal\\s{1,3}|FY\\s?){0,2}(${YEAR})(?!\\d))?`,
      'giu',
    ),
    read: ([, ordinal, year]) => ({ quarter: ordinalOf(ordinal!), ...yearOf(year) }),
  },
];

export const TEXT_YEAR_RES: readonly RegExp[] = [
  new RegExp(
    `(?<!\\p{L})(?:(?:fiscal|tax|school|academic|calendar|financial|plan|policy)\\s{1,3}years?|years?\\s{1,3}(?:ended|ending)|FY|năm\\s{1,3}học|năm\\s{1,3}tài\\s{1,3}chính|năm|niên\\s{1,3}khóa)[\\s:]{0,3}(?:\\p{L}{3,9}\\s{1,3}\\d{1,2},?\\s{1,3})?(${YEAR})(?:\\s?[-–/]\\s?(${YEAR}|\\d\\d))?(?!\\d)`,
    'giu',
  ),
];
export const STANDALONE_YEAR_RE = new RegExp(`(?<![\\p{L}\\p{N}.,/$€£-])(${YEAR})(?![\\p{N}/-]|[.,]\\d)`, 'gu');

/** The periods and years that a file is named by. */
export function namePeriods(fileName: string): PeriodReading {
  const name = fileName.normalize('NFC').replace(/\.[a-z0-9]{1,5}$/i, '');
  const periods: DocumentPeriod[] = [];
  const add = (period: Omit<DocumentPeriod, 'src'>): void => {
    if (isPeriod(period) && (period.year ?? MIN_DOC_YEAR) >= MIN_DOC_YEAR)
      periods.push({ ...period, src: 'name' });
  };
  for (const { re, read, keep } of NAME_PATTERNS) {
    for (const match of allMatches(re, name)) if (!keep || keep(match, name)) add(read(match));
  }
  for (const [, month, year] of allMatches(T_MONTH_YEAR_RE, name))
    add({ month: Number(month), ...yearOf(year) });
  if (MONEY_NAME_RE.test(name)) {
    for (const [, month] of allMatches(T_MONTH_RE, name)) add({ month: Number(month) });
  }
  const years = allMatches(NAME_YEAR_RE, name)
    .filter(({ index }) => !NUMBER_CUE_BEFORE_RE.test(name.slice(Math.max(0, index - 16), index)))
    .map(([, year]) => Number(year));
  for (const [, first, last] of allMatches(NAME_SPAN_RE, name)) years.push(...spanYears(first!, last).slice(1));
  for (const { year } of periods) if (year !== undefined && !years.includes(year)) years.push(year);
  return { periods, years };
}

/** The periods and years that the head of a document names, in its order. */
export function textPeriods(text: string): PeriodReading {
  let head = text.slice(0, CHECK_HEADER_CHARS).normalize('NFC');
  for (const noise of NOISE_RES) head = head.replace(noise, ' ');
  const found: { at: number; period: DocumentPeriod }[] = [];
  const years: number[] = [];
  for (const { re, read, keep } of TEXT_PATTERNS) {
    for (const match of allMatches(re, head)) {
      if (keep && !keep(match, head)) continue;
      const period = read(match);
      if (isPeriod(period)) found.push({ at: match.index, period: { ...period, src: 'text' } });
      if (period.year !== undefined) years.push(period.year);
    }
  }
  for (const re of TEXT_YEAR_RES) {
    for (const [, first, last] of allMatches(re, head)) years.push(...spanYears(first!, last));
  }
  const title = head
    .split('\n')
    .filter((line) => line.trim() !== '')
    .slice(0, 2)
    .join('\n');
  for (const [, year] of allMatches(STANDALONE_YEAR_RE, title)) years.push(Number(year));
  return {
    periods: found
      .sort((a, b) => a.at - b.at)
      .map(({ period }) => period)
      .filter(({ year }) => (year ?? MIN_DOC_YEAR) >= MIN_DOC_YEAR),
    years: years.filter((year) => year >= MIN_DOC_YEAR),
  };
}

/** What a document is for: its name knows best, and where that says nothing, the head of its text. */
export function documentPeriods({ name, text = '' }: { name: string; text?: string }): PeriodReading {
  const named = namePeriods(name);
  const read = text && (named.periods.length === 0 || named.years.length === 0) ? textPeriods(text) : undefined;
  const periods = named.periods.length > 0 ? named.periods : (read?.periods ?? []);
  const isSame = (one: DocumentPeriod, other: DocumentPeriod): boolean =>
    one.month === other.month && one.quarter === other.quarter && one.year === other.year;
  return {
    periods: periods.filter((period, at) => periods.findIndex((other) => isSame(period, other)) === at),
    years: [...new Set(named.years.length > 0 ? named.years : (read?.years ?? []))],
  };
}

/** The patterns of this reader, to be made ready before the first document. */
export function _checksRegexes(): RegExp[] {
  return [
    NUM_BEFORE_RE,
    NUM_AFTER_RE,
    GRADE_CUE_BEFORE_RE,
    FORM_BEFORE_RE,
    ...NAME_PATTERNS.map(({ re }) => re),
    T_MONTH_YEAR_RE,
    T_MONTH_RE,
    MONEY_NAME_RE,
    NAME_YEAR_RE,
    NUMBER_CUE_BEFORE_RE,
    NAME_SPAN_RE,
    ...NOISE_RES,
    QUARTER_CUE_RE,
    BARE_Q_RE,
    ...TEXT_PATTERNS.map(({ re }) => re),
    ...TEXT_YEAR_RES,
    STANDALONE_YEAR_RE,
  ];
}

function isPeriod({ month, quarter }: Omit<DocumentPeriod, 'src'>): boolean {
  if (month !== undefined) return month >= 1 && month <= 12;
  return quarter !== undefined && quarter >= 1 && quarter <= 4;
}

function yearOf(digits: string | undefined): { year?: number } {
  if (!digits || !/^\d+$/.test(digits)) return {};
  return { year: Number(digits) + (digits.length === 2 ? 2000 : 0) };
}

/** The years from the first to the last one, which may be written with two digits. */
export function spanYears(first: string, last = first): number[] {
  const from = Number(first);
  const to = last.length === 2 ? Number(first.slice(0, 2) + last) : Number(last);
  const count = to >= from && to - from <= MAX_SPAN ? to - from + 1 : 1;
  return Array.from({ length: count }, (_, step) => from + step);
}

function ordinalOf(word: string): number {
  const at = ['first', 'second', 'third', 'fourth'].indexOf(word.toLowerCase());
  return at >= 0 ? at + 1 : Number(word[0]);
}
