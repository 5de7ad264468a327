// Times with two ends, or with one: "from March to May", "3月から5月", "before 2020", "depuis mars".

import { foldText } from '#shared/text/fold.ts';
import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { LEXICONS, TIME_WORDS } from '../../words/lexicons.ts';
import { spelling } from '../../words/typed-so.ts';
import { resolveMonths } from '../bounds.ts';
import { UNIT_DAYS } from '../english-times.ts';
import { isSpelledSo, numberOf, unitOf } from '../phrase-at.ts';
import { dateOf, isDated, OPEN_FROM, OPEN_TO, type TimeWindow, ymd } from '../windows.ts';
import { ageWindow } from './counts.ts';
import { CJK_DAY } from './locale-dates.ts';
import { isThing, says, wordAt } from './placement.ts';
import { ORD_DAY, POSTPOSED } from './time-words.ts';

/** Reads the time at a token, whatever it is. */
export type PointReader = (at: number) => TimeAnswer | undefined;

/**
 * Folded like the tokens of the ask, because the sets are asked with what wordAt returns.
 */
const set = (words: string): ReadonlySet<string> => new Set(words.split(' ').map(foldText));

const BETWEEN = set(
  'between entre zwischen tra fra tussen między между giữa mellan mellem mellom milli între mezi medzi između tarp starp μεταξύ בין antara',
);
const FROM = set(
  'from tu von vom de del da dal du des desde van od с dari från fra frá din iz iš nuo no από kutoka',
);
const TO = set(
  'to until till through thru upto đến tới bis hasta até tot do до по sampai 到 至 から 부터 til fins până až iki līdz έως μέχρι ως kuni עד hingga hadi mpaka ते से முதல் నుండి నుంచి থেকে سے',
);
/** What joins two times after one of the words for "between", or for "from". */
const AND = set('and und et y e en i и a và och og și in ir un και és ja dan na');
/**
 * Too short to join two times by themselves: rangeAt takes them when a word for "from" was skipped
 * before the first time, as in "de mars à mai".
 */
const WEAK_TO = set('a à al au');
/** After the second time. */
const UP_TO = set('まで 까지 为止');

/** "March to May 2024", "between 2019 and 2021", "từ tháng 3 đến tháng 5". */
export function rangeAt(context: TimeContext, from: number, pointAt: PointReader): TimeAnswer | undefined {
  const lead = wordAt(context, from) ?? '';
  const isLed = FROM.has(lead) || BETWEEN.has(lead);
  // The leading word is stepped over when no time begins at it. If the reader finds one there,
  // that word is part of the time and must stay.
  const start = isLed && !pointAt(from) ? from + 1 : from;
  const first = pointAt(start);
  // Read even when there is a first time, because a lone number may have been taken for something
  // else and still turn out to be a day of the second time's month.
  const day = dayAlone(context, isLed ? from + 1 : from, isLed);
  if (!first && !day) return undefined;
  // The token where the joining word must stand. Without a first time there is a day, or the
  // method would have returned above.
  const joint = first ? start + first.len : day!.end;
  const word = wordAt(context, joint) ?? '';
  const joins = start > from && (BETWEEN.has(lead) ? AND : WEAK_TO).has(word);
  if (!joins && !TO.has(word)) return undefined;
  const after = wordAt(context, joint + 1) === 'the' ? joint + 2 : joint + 1;
  // The order matters: a full time wins, then "now", and a bare number comes last, which takes its
  // month from the first time.
  const second = pointAt(after) ?? now(context, after) ?? dayAfter(context, after, first?.w);
  // "Vom 3. bis 7. Mai": the first day is in May, too.
  const isOfSecond = !first || (day?.end === joint && second !== undefined && second.len > 1);
  // In "from 3 to 5 May" the day 3 ends at the joint and "5 May" has two tokens, so the opening
  // becomes 3 May in the year of the second time. If the second time is no dated day, dayBefore
  // gives nothing and the first time stands.
  const opening = (day && isOfSecond && second && dayBefore(day.d, second.w)) || first?.w;
  const w = opening && second && between(context, opening, second.w);
  if (!w) return undefined;
  const end = after + second.len;
  // A closing word such as まで is counted in the length, though it adds nothing to the window. The
  // length runs from the leading word, not from the first time.
  return { len: end + (UP_TO.has(wordAt(context, end) ?? '') ? 1 : 0) - from, w };
}

const DAY_NAMES = new Set(['the', 'ngay']);

/** "3" in "from 3 to 5 May", "ngày 3" in "từ ngày 3 đến ngày 5 tháng 5" */
function dayAlone(context: TimeContext, at: number, isLed: boolean): { d: number; end: number } | undefined {
  // A bare number is weak evidence. It needs a name before it, a leading word, the first place in
  // the ask or an ending like "3rd"; "3" in the middle of an ask is no day.
  const hasName = DAY_NAMES.has(wordAt(context, at) ?? '');
  const place = hasName ? at + 1 : at;
  const word = wordAt(context, place) ?? '';
  const digits = ORD_DAY.exec(word)?.[1];
  if (!digits || !(hasName || isLed || at === 0 || /[a-z]$/.test(word))) return undefined;
  return { d: Number(digits), end: place + 1 };
}

/** That day, in the month of the other one. */
function dayBefore(day: number, second: TimeWindow): TimeWindow | undefined {
  // The month can be borrowed from a dated day alone; a whole month or a year as the second time
  // does not complete the number.
  if (second.kind !== 'day' || !isDated(second)) return undefined;
  const { y, m } = dateOf(second.from);
  return { ...second, from: ymd(y, m, day), to: ymd(y, m, day + 1) };
}

/** "5" in "March 3 to 5". */
function dayAfter(context: TimeContext, at: number, first: TimeWindow | undefined): TimeAnswer | undefined {
  const word = wordAt(context, at) ?? '';
  const digits = (ORD_DAY.exec(word) ?? CJK_DAY.exec(word))?.[1];
  // A number before a thing is a count of it: in "March 3 to 5 photos" the 5 is no day. For "March
  // 3 to 5" the window ends at the start of March 6.
  if (!digits || first?.kind !== 'day' || !isDated(first) || isThing(wordAt(context, at + 1))) return undefined;
  const { y, m } = dateOf(first.from);
  const day = ymd(y, m, Number(digits));
  return { len: 1, w: { ...first, from: day, to: ymd(y, m, Number(digits) + 1) } };
}

/**
 * Today as a window of one whole day, so that a range "to now" takes in all of today.
 */
function now(context: TimeContext, at: number): TimeAnswer | undefined {
  const word = wordAt(context, at);
  if (word !== 'now' && word !== 'present' && word !== 'nay') return undefined;
  const { ms } = context.today;
  return { len: 1, w: { kind: 'day', from: ms, to: ms + 86_400_000, margin: 1 } };
}

/**
 * Resolves both ends and runs from the start of the first window to the end of the second. A time
 * that is itself open to one side cannot be an end, and a range that still runs backwards after
 * the year shifts gives undefined.
 */
function between(context: TimeContext, first: TimeWindow, second: TimeWindow): TimeWindow | undefined {
  if (first.bound === 'before' || second.bound || first.bound === 'after') return undefined;
  let start: [number, number] | undefined;
  let end: [number, number] | undefined;
  if (isDated(first) && !isDated(second)) {
    start = [first.from, first.to];
    // A first time with a fixed year lends that year to the undated end. One whose year is free,
    // or that is itself a year, gives no such hint.
    const hint = first.kind === 'year' || first.free ? undefined : dateOf(first.from).y;
    end = resolveMonths(second, context, true, hint, first.from);
  } else {
    // Here the end is settled first, because the start may have to take its year from it.
    end = resolveMonths(second, context, true);
    if (!end) return undefined;
    // A year that is said once is that of both ends.
    const isShared = !isDated(first) || (first.free && !second.free && first.kind !== 'holiday');
    start = isShared ? sharedStart(context, first, end[0]) : resolveMonths(first, context, false);
  }
  if (!start || !end) return undefined;
  // "3 January to 10 January 2024": the first day took the last such year.
  if (end[1] <= start[0] && isDated(first) && first.kind === 'day')
    start = sharedStart(context, first, end[0]) ?? start;
  // Starts are inclusive and ends exclusive, so "March 3 to 5" runs from March 3 to the start of
  // March 6.
  let [from, to] = [start[0], end[1]];
  // A range over the new year may come out backwards. With a start of 1 November 2023 and an end
  // of 1 March 2023, a free second time moves the end to 1 March 2024. The end is tried first; the
  // start goes back a year when just the first time is free.
  if (to <= from && second.free) to = yearLater(to, 1);
  else if (to <= from && first.free) from = yearLater(from, -1);
  if (to <= from) return undefined;
  // Both ends must be without a fixed year for the range to be so; one stated year pins the whole
  // range.
  const isFree = (first.free || first.months) && (second.free || second.months);
  return {
    kind: 'range',
    from,
    to,
    margin: Math.min(first.margin, second.margin),
    bound: 'between',
    ...(isFree && { free: true }),
  };
}

/**
 * Puts the first time in the year of `end`, or in the year before if it would fall after it. With
 * an end of 5 January 2024, 20 December becomes 20 December 2023. The window keeps its length.
 */
function sharedStart(context: TimeContext, first: TimeWindow, end: number): [number, number] | undefined {
  const { y } = dateOf(end);
  if (!isDated(first)) return resolveMonths(first, context, false, y, end);
  const { m, d } = dateOf(first.from);
  const year = ymd(y, m, d) <= end ? y : y - 1;
  const from = ymd(year, m, d);
  return [from, from + first.to - first.from];
}

function yearLater(ms: number, years: number): number {
  const { y, m, d } = dateOf(ms);
  return ymd(y + years, m, d);
}

interface Bound {
  words: string[];
  bound: 'before' | 'after';
  /** The time that is named belongs to it. */
  isInclusive: boolean;
  /**
   * Set for the phrases of other languages and absent for English and Vietnamese; boundAt needs it
   * to read an age with the right lexicon.
   */
  lang?: string;
  /** Its words by their accents: "sáu" is six, and "sau" after. */
  spelled?: string[];
}

/**
 * The first match wins, so bounds() puts longer phrases first within a group: "trước ngày" must be
 * tried before "trước", or "ngày" would be left over for the time.
 */
const EN_VI_BOUNDS: readonly Bound[] = [
  ...bounds('before', false, 'before|prior to|earlier than|older than|pre|trước|trước ngày'),
  ...bounds(
    'before',
    true,
    'until|till|til|up to|up until|through|no later than|not later than|no newer than|not newer than|by|đến hết|cho đến|tính đến|cho tới',
  ),
  ...bounds('after', false, 'after|later than|newer than|more recent than|post|sau|sau ngày'),
  ...bounds(
    'after',
    true,
    'since|ever since|starting|starting from|as of|no older than|not older than|no earlier than|not earlier than|kể từ|từ sau',
  ),
];
/** In other languages, those that take in the time that they name. */
const INCLUSIVE = set(
  "bis hasta jusqu'à jusqu'en jusqu'au fino até tot do по まで 까지 kadar sampai depuis desde seit ab dal da vanaf sinds od с начиная sejak から 부터 以降 以来 起 beri itibaren a",
);
/** What only says "from", which is not "since". */
const PLAIN_FROM = set('from von de da dari tu từ van с со من 的 の 前の');

/** "Before 2020", "since last March", "nach Ostern". */
export function boundAt(context: TimeContext, from: number, pointAt: PointReader): TimeAnswer | undefined {
  // Words are compared folded, and then by their accents where the bound has `spelled`. Both
  // arrays go by the same step, so they need one entry for each word.
  const isSaid = ({ words, spelled }: Bound): boolean =>
    words.every((word, step) => wordAt(context, from + step) === word) &&
    (!spelled || spelled.every((form, step) => isSpelledSo(form, context.t[from + step]!.raw)));
  // From the surest to the loosest: English and Vietnamese, then the languages of the ask, then
  // phrases of several words from the other languages that put the bound first.
  const bound =
    EN_VI_BOUNDS.find(isSaid) ??
    localeBounds(context, false).find(isSaid) ??
    longBounds(wordAt(context, from) ?? '').find(isSaid);
  if (!bound) return boundAfter(context, from, pointAt);
  // "Sao kê từ tháng 1 đến tháng 3", typed without accents, has "kể từ" in it.
  if (bound.words.length > 1 && rangeAt(context, from + 1, pointAt)) return undefined;
  const start = from + bound.words.length;
  const at = wordAt(context, start) === 'the' ? start + 1 : start;
  // An age is tried before a point, and after a longer phrase of another language: "älter als 2
  // Jahre" has its number and unit in the two tokens after the bound, hence start + 2.
  const age = bound.lang && bound.words.length > 1 ? ageAt(context, start, bound.lang) : undefined;
  if (age) return { len: start + 2 - from, w: ageWindow(context, bound.bound, age) };
  const point = pointAt(at);
  // "By April" may be by her.
  if (!point || (bound.words[0] === 'by' && point.w.soft)) return undefined;
  const w = bounded(context, point.w, bound);
  return w && { len: at + point.len - from, w };
}

/**
 * Folded phrases, matched as whole words, so "on" does not match "onwards".
 */
const ONWARDS = [
  'onwards',
  'onward',
  'on',
  'and later',
  'and up',
  'or later',
  'tro di',
  'den nay',
  'tro ve sau',
];
const BACKWARDS = ['or earlier', 'and earlier', 'and before', 'or before', 'tro ve truoc'];

/** "From 2020 on", "2020年以降". */
function boundAfter(context: TimeContext, from: number, pointAt: PointReader): TimeAnswer | undefined {
  // As in rangeAt, a leading "from" is skipped unless a time begins at it, and it still counts in
  // the length.
  const isLed = FROM.has(wordAt(context, from) ?? '');
  const start = isLed && !pointAt(from) ? from + 1 : from;
  const point = pointAt(start);
  if (!point) return undefined;
  const at = start + point.len;
  const answer = (phrase: string, bound: Omit<Bound, 'words'>): TimeAnswer | undefined => {
    const w = bounded(context, point.w, bound);
    return w && { len: at + phrase.split(' ').length - from, w };
  };
  // "Photos from 2020 on the beach"
  const onwards = ONWARDS.find((phrase) => says(context, at, phrase));
  // "On" must follow a leading "from" and be the last word of the ask; the longer phrases need
  // neither.
  if (onwards && (onwards !== 'on' || (isLed && wordAt(context, at + 1) === undefined))) {
    return answer(onwards, { bound: 'after', isInclusive: true });
  }
  const backwards = BACKWARDS.find((phrase) => says(context, at, phrase));
  if (backwards) return answer(backwards, { bound: 'before', isInclusive: true });
  // In these languages the bound stands after the time, as in "2020年以降", so they are looked up
  // here and not in boundAt.
  const local = localeBounds(context, true).find(({ words }) => says(context, at, words.join(' ')));
  return local && answer(local.words.join(' '), local);
}

function bounded(
  context: TimeContext,
  point: TimeWindow,
  { bound, isInclusive }: Omit<Bound, 'words'>,
): TimeWindow | undefined {
  // A time already open to one side, or a vague recent one, has no edge to cut at.
  if (point.bound === 'before' || point.bound === 'after' || point.kind === 'recent') return undefined;
  const window = resolveMonths(point, context, false);
  if (!window) return undefined;
  // Index 0 is the start of the named time and 1 its exclusive end. For the day March 5, "before"
  // and "since" cut at the start of March 5, while "until" and "after" cut at the start of March
  // 6.
  const cut = window[(bound === 'before') === isInclusive ? 1 : 0];
  const free = (point.free || point.months) && { free: true as const };
  return bound === 'before'
    ? { kind: 'range', from: OPEN_FROM, to: cut, margin: 3, bound, ...free }
    : { kind: 'range', from: cut, to: OPEN_TO, margin: 1, bound, ...free };
}

const LOCALE_BOUNDS = new Map<string, readonly Bound[]>();

/**
 * English and Vietnamese are left out because EN_VI_BOUNDS holds theirs. The flag picks the
 * languages that say the bound after the time, or those that say it before.
 */
function localeBounds({ langs }: TimeContext, isPostposed: boolean): Bound[] {
  return langs()
    .filter((lang) => lang !== 'en' && lang !== 'vi' && POSTPOSED.has(lang) === isPostposed)
    .flatMap(boundsOf);
}

function boundsOf(lang: string): readonly Bound[] {
  let own = LOCALE_BOUNDS.get(lang);
  if (!own) {
    const { before, after } = TIME_WORDS[lang]!;
    // Sorted over both directions together, so a longer "after" phrase is tried before a shorter
    // "before" phrase that begins with the same words.
    own = [...ofPhrases(lang, 'before', before), ...ofPhrases(lang, 'after', after)].sort(
      (a, b) => b.words.length - a.words.length,
    );
    LOCALE_BOUNDS.set(lang, own);
  }
  return own;
}

let long: Map<string, Bound[]> | undefined;

/** Those of several words, which are the same in hardly any other language: "depois de". */
function longBounds(first: string): readonly Bound[] {
  // Built at the first call and kept, grouped by first word, so that a token is checked against
  // the few phrases that begin with it.
  long ??= Map.groupBy(
    Object.keys(TIME_WORDS)
      .filter((lang) => lang !== 'en' && lang !== 'vi' && !POSTPOSED.has(lang))
      .flatMap(boundsOf)
      .filter(({ words }) => words.length > 1),
    ({ words }) => words[0]!,
  );
  return long.get(first) ?? [];
}

/** How many days "2 Jahre" are, after "älter als". */
function ageAt(context: TimeContext, at: number, lang: string): number | undefined {
  const lexicon = LEXICONS[lang]!;
  const count = numberOf(lexicon, wordAt(context, at) ?? '');
  const unit = unitOf(lexicon, wordAt(context, at + 1) ?? '', lexicon.boundary === 'suffix');
  // A missing number, a count of zero or an unknown unit all give undefined, and boundAt then goes
  // on to read a point.
  return count && unit ? count * UNIT_DAYS[unit] : undefined;
}

/**
 * Dots and apostrophes are removed after folding. A phrase that is just a plain "from" is dropped,
 * or it would open a range where it merely introduces a date.
 */
function ofPhrases(lang: string, bound: Bound['bound'], phrases: readonly string[]): Bound[] {
  return phrases
    .map((phrase) => foldText(phrase).replace(/[.'’]/g, ''))
    .filter((phrase) => !PLAIN_FROM.has(phrase))
    .map((phrase) => {
      const words = phrase.split(' ');
      return { words, bound, isInclusive: INCLUSIVE.has(words[0]!), lang };
    });
}

/**
 * The folded words are for finding the phrase, the spelled ones for telling apart words that
 * differ by accents.
 */
function bounds(bound: Bound['bound'], isInclusive: boolean, phrases: string): Bound[] {
  return phrases
    .split('|')
    .map((phrase) => ({
      words: foldText(phrase).split(' '),
      bound,
      isInclusive,
      spelled: phrase.split(' ').map(spelling),
    }))
    .sort((a, b) => b.words.length - a.words.length);
}
