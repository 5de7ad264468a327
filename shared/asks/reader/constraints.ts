// Takes an ask apart: what narrows the search (times, lengths, amounts, devices, what is left out), and the words that are
// searched for.

import { foldText } from '#shared/text/fold.ts';
import type { ConstraintReading } from '../records/ask-reading.ts';
import type { AskToken } from '../records/ask-token.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { saysBareAnh } from '../request/asked-kinds.ts';
import { atEdge } from '../request/generic-words.ts';
import { kindsOfAsk } from '../request/kinds-of-ask.ts';
import { bothEnds } from '../time/bounds.ts';
import { unitOf } from '../time/phrase-at.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { DAY, dateOf } from '../time/windows.ts';
import { askLocales } from '../words/ask-locales.ts';
import { lexFind } from '../words/lex-readers.ts';
import { lexes } from '../words/lexicons.ts';
import { FRAMES, MAX_ASK, wordSet } from './ask-words.ts';
import { askStops } from './attributes/ask-stops.ts';
import { readBounds, readMoney } from './attributes/bounds.ts';
import { gluedAttrs, gluedMoney } from './attributes/glued-attrs.ts';
import { kindContext } from './attributes/kind-context.ts';
import { askDateAct, SUBJECT } from './date-act.ts';
import { impliedKinds } from './implied-kinds.ts';
import { joinTokens } from './joined-tokens.ts';
import { carriedKinds } from './kinds/mail-carries.ts';
import { NEG_SPACELESS } from './negation/except-words.ts';
import { leftOut } from './negation/left-out.ts';
import { withoutNegated } from './negation/neg-words.ts';
import { readDevice, readVia } from './order/device.ts';
import { orderRead } from './order/read-order.ts';
import { take, type UsedFlags } from './order/used-flags.ts';
import { framedHoliday, HOLIDAY_FILES, talksAbout } from './time-mentions.ts';
import { keptWords, PARTICLES } from './without-consumed.ts';

/** The reading of an ask that narrows nothing. */
export const EMPTY: ConstraintReading = {
  any: false,
  keywords: '',
  consumed: [],
  kinds: [],
  when: [],
  filters: [],
  money: [],
  not: [],
  device: null,
  via: null,
  count: null,
};

/**
 * Readers run in a fixed order over one list of tokens and mark in a shared array what they have
 * understood. Tokens that stay unmarked become the keywords, from which the wanted kinds are then
 * read, so moving a reader changes what the later ones see.
 */
export function readConstraints(typed: string, now: number, tzMin?: number): ConstraintReading {
  const ask = typed.slice(0, MAX_ASK);
  const tokens = askTokens(ask);
  if (tokens.length === 0) return { ...EMPTY, keywords: ask };
  const used: UsedFlags = new Uint8Array(tokens.length);
  const { order, drop, quoted, cuts: orderCuts } = orderRead(ask);

  // What is left out is taken first, so that a time inside it is not read again as a time to
  // search in.
  const parts = leftOut(ask, tokens, quoted);
  for (const { from, to } of parts) take(used, from, to);
  const not = parts.flatMap((part) => yearsOf(tokens.slice(part.from, part.to), now, tzMin) ?? part.not);
  const times = timesOf(ask, tokens, used, drop, now, tzMin);
  const when = bothEnds([...times, ...parts.flatMap((part) => part.when ?? [])]);
  // Words of ordering are marked only after the times are read. timesOf needs them in place to
  // refuse a time that overlaps them; marked earlier, they would vanish from its tokens and their
  // neighbours would close up.
  drop.forEach((isOrder, at) => {
    if (isOrder) used[at] = 1;
  });

  const context = kindContext(ask, tokens);
  const filters = readBounds(tokens, used, context);
  // For other asks this is empty, and both readers of glued bounds then find nothing.
  const unspaced = NEG_SPACELESS.test(ask) ? foldText(ask.normalize('NFC')) : '';
  // It gets the filters of readBounds as known, so it has to run after that and before its own
  // finds are added.
  const glued = gluedAttrs(unspaced, filters, context);
  const gluedSums = gluedMoney(unspaced, context);
  filters.push(...glued.map(({ filter }) => filter));
  const money = [...readMoney(ask, tokens, used, context), ...gluedSums.map(({ filter }) => filter)];
  const [device, via] = besideFrames(ask, tokens, used, (flags) => [
    readDevice(tokens, flags),
    readVia(tokens, flags),
  ]);

  // Glued bounds are found in the text and not in tokens, so they cannot be flagged in the array
  // and are passed on as words. A cut may hold a space: "5만원 이상" becomes two entries.
  const cuts = [...orderCuts, ...[...glued, ...gluedSums].flatMap(({ cut }) => cut.split(' '))];
  const keywords = withoutNegatedRuns(keptWords(tokens, used, cuts), not);
  const kinds = kindsWanted(ask, keywords);
  const consumed = [...new Set([...tokens.filter((_, at) => used[at]).map(({ f }) => f), ...cuts])];
  // If nothing was taken or left out, the keywords are the ask as typed, up to MAX_ASK, and not a
  // text rebuilt from tokens. Kinds alone do not change that, though they do set "any".
  const isWhole = consumed.length === 0 && not.length === 0;
  return {
    any: consumed.length > 0 || kinds.length > 0 || not.length > 0,
    keywords: isWhole ? ask : keywords,
    consumed,
    kinds,
    when,
    filters,
    money,
    not,
    device,
    via,
    count: order.count,
  };
}

/**
 * Kinds named in the remaining keywords come first. With none, a bare "anh" in a Vietnamese ask
 * means images; otherwise the whole ask is searched for implied kinds. When mail is named together
 * with what it carries, the carried kinds replace the mail.
 */
function kindsWanted(ask: string, keywords: string): string[] {
  const locales = askLocales(ask);
  const { kinds } = kindsOfAsk(keywords, locales);
  if (kinds.length === 0 && locales[0] === 'vi' && saysBareAnh(ask)) return ['image'];
  const carried = kinds.includes('email') ? carriedKinds(keywords) : [];
  if (carried.length > 0) return carried;
  // The spread makes a copy, because impliedKinds hands out arrays that it keeps in its cache.
  return kinds.length > 0 ? kinds : [...(impliedKinds(ask) ?? [])];
}

/** The times at which the files were made, and not those of which they speak. */
function timesOf(
  ask: string,
  tokens: readonly AskToken[],
  used: UsedFlags,
  drop: UsedFlags,
  now: number,
  tzMin: number | undefined,
): TimeReading[] {
  const isStop = askStops(ask);
  const lexicons = lexes([...new Set(['en', ...askLocales(ask)])]);
  const isMonthWord = (word: string) => lexicons.some((lexicon) => unitOf(lexicon, word, false) === 'month');
  // getTimezoneOffset counts minutes from local time to UTC, hence the minus. A tzMin of 420 moves
  // the clock 7 hours ahead, and a tzMin of 0 is kept as UTC.
  const wallClock = now + (tzMin ?? -new Date(now).getTimezoneOffset()) * 60_000;
  // Positions of the tokens still free. Readings count in the shortened list, and this leads back
  // to the ask: with tokens 1 and 2 of five taken, places is [0, 3, 4], and a span of [1, 3]
  // becomes [3, 5].
  const places = tokens.flatMap((_, at) => (used[at] ? [] : [at]));
  const asked = places.map((at) => tokens[at]!);
  const { when } = readWhen(asked, { now, ...(tzMin !== undefined && { tzMin }) });
  // "Signed in March" is what the paper says.
  const act = askDateAct(asked, when);
  if (act?.sense === 'signed') return [];
  // A refused reading marks nothing, so its words stay among the keywords.
  const readings = when.flatMap((reading) => {
    const [first, end] = reading.span;
    if (reading.soft || places.slice(first, end).some((at) => drop[at])) return [];
    if (reading.kind === 'holiday' ? !framedHoliday(asked, reading) : talksAbout(asked, first)) return [];
    if (isOfEvent(asked, reading, wallClock)) return [];
    const span: [number, number] = [places[first]!, places[end - 1]! + 1];
    const before = tokens[span[0] - 1];
    // "Anh" is a pronoun, and a photo: "anh tet nam ngoai".
    const isFrame = before && (FRAMES.has(before.f) || (isStop(before.raw) && !HOLIDAY_FILES.has(before.f)));
    // The small word before a time goes with it, unless another reader already has it.
    const start = isFrame && !used[span[0] - 1] ? span[0] - 1 : span[0];
    // "For the month of May"
    const isMonth = reading.kind === 'month' || reading.bound === 'between';
    take(used, isMonth && isMonthWord(tokens[start - 1]?.f ?? '') ? start - 1 : start, span[1]);
    return [{ ...reading, span }];
  });
  if (act && readings.length > 0) {
    const hasSubject = SUBJECT.test(asked[act.at - 1]?.raw.toLowerCase() ?? '');
    for (const at of places.slice(hasSubject ? act.at - 1 : act.at, act.at + act.len)) used[at] = 1;
  }
  return readings;
}

/** What happens at a time that a paper names. */
const EVENTS = wordSet(
  'ends end ending ended expires expire expiring expired due starts start starting begins begin beginning valid renews renewing departs departing leaving arriving het han',
);
const WANTS = wordSet('send need want get give have forward email share gui can');
const DAYS_AHEAD = 8;

/** Whether a time is no file's: it is still to come, something ends then, or the file is wanted by then. */
function isOfEvent(tokens: readonly AskToken[], { span, from, to, bound }: TimeReading, now: number): boolean {
  // The caller passes the wall clock as now, not the plain timestamp.
  if (from !== undefined && from > now) return true;
  const word = (at: number): string => tokens[at]?.f ?? '';
  // One framing word is stepped over, so "expires in March" is judged by "expires" where "in" is
  // such a word.
  const before = FRAMES.has(word(span[0] - 1)) ? span[0] - 2 : span[0] - 1;
  if (EVENTS.has(word(before)) && !FRAMES.has(word(before))) return true;
  // The distance counts in both directions, and exactly eight days is already too far. An end
  // three days off passes, but the time must also close the ask, not follow "from", and stand with
  // a word of wanting.
  const isDeadline = bound === 'before' && to !== undefined && Math.abs(now - to) < DAYS_AHEAD * DAY;
  return (
    isDeadline &&
    span[1] === tokens.length &&
    word(span[0] - 1) !== 'from' &&
    tokens.some(({ f }) => WANTS.has(f))
  );
}

/** "Not from last year" leaves out that year, whatever it is called. */
function yearsOf(part: readonly AskToken[], now: number, tzMin: number | undefined): string[][] | undefined {
  // Only a single year without a bound that reaches the end of the part becomes a number. Anything
  // else gives undefined, and the caller falls back to the words of the part.
  const [time, ...others] = readWhen(part, { now, ...(tzMin !== undefined && { tzMin }) }).when;
  const isYear = time?.kind === 'year' && !time.bound && others.length === 0 && time.span[1] === part.length;
  return isYear && time.from !== undefined ? [[String(dateOf(time.from).y)]] : undefined;
}

/** Lets readers take tokens, but not those of the asking itself: in "send me the lease" nobody has sent anything. */
function besideFrames<T>(
  ask: string,
  tokens: readonly AskToken[],
  used: UsedFlags,
  read: (flags: UsedFlags) => T,
): T {
  const joined = joinTokens(tokens);
  // The words of asking are marked in a copy, which hides them from the reader without consuming
  // them.
  const flags = used.slice();
  for (const lexicon of lexes([...new Set(['en', 'vi', ...askLocales(ask)])])) {
    const fillers = lexFind(lexicon, 'filler', lexicon.filler, joined.text);
    for (const hit of lexFind(lexicon, 'frame', lexicon.frame, joined.text)) {
      if (atEdge(joined.text, hit, fillers)) take(flags, ...joined.tokensOf(hit.start, hit.end));
    }
  }
  // This snapshot tells the marks of the reader from those of the frames; only the former are
  // carried back into the shared array.
  const before = flags.slice();
  const answer = read(flags);
  flags.forEach((isTaken, at) => {
    if (isTaken > before[at]!) used[at] = 1;
  });
  return answer;
}

/** In languages without spaces, what is left out is a part of a longer word. */
function withoutNegatedRuns(words: string, not: readonly string[][]): string {
  return not.length > 0 && NEG_SPACELESS.test(words)
    ? withoutNegated(words, { not }).replace(PARTICLES, '')
    : words;
}
