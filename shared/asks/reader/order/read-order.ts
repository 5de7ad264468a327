// Which of several files an ask means, and what of it says so. The times that it names are left alone: "last" in "last
// summer" asks for no newest file.

import { familyById } from '../../families/all-families.ts';
import type { OrderRecord, SortOrder } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { namesFileKind } from '../../request/kinds-of-ask.ts';
import { Lru } from '../../text/lru.ts';
import { UNIT_MS } from '../../time/english-times.ts';
import { numberOf } from '../../time/phrase-at.ts';
import { readWhen } from '../../time/read-when.ts';
import { askTokens } from '../../time/tokens.ts';
import { askLocales } from '../../words/ask-locales.ts';
import type { Lexicon } from '../../words/lexicon.ts';
import { lexes } from '../../words/lexicons.ts';
import { askSprintOn } from '../ask-sprint.ts';
import { FILLER, MAX_ASK, numOf } from '../ask-words.ts';
import { readBounds } from '../attributes/bounds.ts';
import { closed } from '../attributes/closed.ts';
import { kindContext } from '../attributes/kind-context.ts';
import { pluralKinds } from '../kinds/plural-kinds.ts';
import { lastReading } from '../last-reading.ts';
import { familiesOf } from '../named-things.ts';
import { leftOut, placeOf } from '../negation/left-out.ts';
import { keptWords } from '../without-consumed.ts';
import { readComparative } from './comparative.ts';
import { readStepBack } from './step-back.ts';
import { readSuperlative, type SuperlativeReading } from './superlative.ts';
import { take, type UsedFlags } from './used-flags.ts';

export interface OrderReading {
  order: OrderRecord;
  /** A flag for each token; one beyond the end of a list isn't set. */
  drop: UsedFlags;
  quoted: UsedFlags;
  negated: UsedFlags;
  sup: SuperlativeReading | null;
  /** Folded pieces of tokens that belong to the order, in languages without spaces. */
  cuts: readonly string[];
}

export const EMPTY_ORDER: OrderRecord = { sort: null, stepBack: null, count: null, rest: '' };

const ORDERS = new Lru<string, OrderReading>(500);

/** The order that an ask wants; callers don't change it. */
export function orderRead(typed: string): OrderReading {
  const ask = typed.slice(0, MAX_ASK);
  const key = (askSprintOn() ? '1' : '0') + ask;
  let reading = ORDERS.get(key);
  if (!reading) {
    try {
      reading = readOrder(ask);
    } catch {
      const none = new Uint8Array();
      reading = {
        order: { ...EMPTY_ORDER, rest: ask },
        drop: none,
        quoted: none,
        negated: none,
        sup: null,
        cuts: [],
      };
    }
    ORDERS.set(key, reading);
  }
  return reading;
}

const NEWEST_FIRST: SortOrder = { by: 'date', dir: 'desc' };
const OLDEST_FIRST: SortOrder = { by: 'date', dir: 'asc' };

export function readOrder(ask: string): OrderReading {
  const tokens = askTokens(ask);
  const quoted = quotedTokens(ask, tokens);
  const negated = new Uint8Array(tokens.length);
  for (const { from, to } of leftOut(ask, tokens, quoted)) take(negated, from, to);
  const times = timeTokens(tokens);
  const measured = times.map((used, at) => used | quoted[at]! | negated[at]!);
  // "Más largos que 2 minutos" asks for no longest one.
  readBounds(tokens, measured, kindContext(ask, tokens));
  const drop = new Uint8Array(tokens.length);
  const free = (): UsedFlags => drop.map((used, at) => used | measured[at]!);
  /** Lets a reader take what nobody else has. */
  const reading = <T>(read: (flags: UsedFlags) => T): T => {
    const flags = free();
    const before = flags.slice();
    const answer = read(flags);
    flags.forEach((used, at) => {
      if (used > before[at]!) drop[at] = 1;
    });
    return answer;
  };

  const stepBack = reading((flags) => readStepBack(tokens, flags));
  const comparative = reading((flags) => readComparative(tokens, flags));
  const taken = free();
  // What is taken says nothing here, so that it can't hide a superlative behind it.
  const others = tokens.map((token, at) => (taken[at] ? { ...token, f: '·' } : token));
  const sup = readSuperlative(others, taken, ask);
  const counted = readCount(tokens, taken, sup, lexes(askLocales(ask)));
  if (sup) take(drop, sup.from, sup.cut === undefined ? sup.to : sup.from);
  if (counted) take(drop, counted.from, counted.to);
  const last = tokens.findIndex(({ f }) => f === 'last');
  const wantsLast = last >= 0 && !taken[last] && lastReading(ask) === 'strong';
  if (wantsLast) drop[last] = 1;

  const sort =
    (stepBack && NEWEST_FIRST) ??
    comparative ??
    sup?.sort ??
    counted?.sort ??
    (wantsLast ? NEWEST_FIRST : null);
  const cuts = [sup?.cut, counted?.cut].flatMap((cut) => cut?.split(' ') ?? []);
  const rest = drop.includes(1) || cuts.length > 0 ? keptWords(tokens, drop, cuts) : ask;
  return { order: { sort, stepBack, count: counted?.count ?? null, rest }, drop, quoted, negated, sup, cuts };
}

const QUOTED = /"([^"]{1,200})"|“([^”]{1,200})”|«([^»]{1,200})»|「([^」]{1,200})」|『([^』]{1,200})』/gu;

function quotedTokens(ask: string, tokens: readonly AskToken[]): UsedFlags {
  const flags = new Uint8Array(tokens.length);
  for (const [, ...said] of ask.matchAll(QUOTED)) {
    const place = placeOf(tokens, askTokens(said.find(Boolean)));
    if (place) take(flags, ...place);
  }
  return flags;
}

/** Where a time stands is the same on any day. */
const ANY_DAY = Date.UTC(2024, 9, 15, 12);

function timeTokens(tokens: readonly AskToken[]): UsedFlags {
  const flags = new Uint8Array(tokens.length);
  for (const { kind, span } of readWhen(tokens, { now: ANY_DAY, tzMin: 0 }).when) {
    // "Most recent" is an order.
    if (kind !== 'recent') take(flags, ...span);
  }
  return flags;
}

interface Count {
  count: number;
  /** The tokens that belong to the order. */
  from: number;
  to: number;
  sort?: SortOrder;
  cut?: string;
}

const MOST = 99;
/** "3张", "5枚", but not "3个月". */
const COUNTED =
  /(?<!\d)(\d{1,2})(?:张|張|份|封|篇|段|条|條|部|枚|件|つ|本|장|통|편|[个個](?![月小星礼禮钟鐘])|개(?!월))(?!\d)/u;
const OLDEST = new Set(['first', 'oldest', 'earliest']);

/** How many files are wanted: "the last 3", "5 biggest", "2 payslips". */
function readCount(
  tokens: readonly AskToken[],
  taken: UsedFlags,
  sup: SuperlativeReading | null,
  lexicons: readonly Lexicon[],
): Count | undefined {
  const { countLead, units } = closed();
  const numberAt = (at: number): number | undefined => {
    const word = tokens[at]?.f;
    const next = tokens[at + 1]?.f ?? '';
    const number = numOf(word) ?? severalIn(lexicons, word);
    const isMeasure = UNIT_MS.has(next) || units.has(next);
    return number !== undefined && number >= 1 && number <= MOST && !isMeasure ? number : undefined;
  };
  for (const [at, { f }] of tokens.entries()) {
    const number = numberAt(at + 1);
    if (number === undefined || !countLead.has(f) || (tokens[at + 1]!.f === 'one' && f !== 'top')) continue;
    // "First 3" was understood already.
    if (taken[at] && f !== 'first') continue;
    const sort = f === 'top' ? undefined : OLDEST.has(f) ? OLDEST_FIRST : NEWEST_FIRST;
    return { count: number, from: at, to: at + 2, ...(sort && { sort }) };
  }
  if (sup && !sup.cut) {
    const before = numberAt(sup.from - 1);
    if (before !== undefined && before > 1) return { count: before, from: sup.from - 1, to: sup.from };
    const after = numberAt(sup.to);
    if (after !== undefined && after > 1) return { count: after, from: sup.to, to: sup.to + 1 };
  }
  for (const [at, { f }] of tokens.entries()) {
    const [cut, digits] = (!taken[at] && COUNTED.exec(f)) || [];
    if (cut) return { count: Number(digits), from: at, to: at, cut };
  }
  for (const [at, { raw }] of tokens.entries()) {
    const number = taken[at] || /^(?:one|một|mot)$/i.test(raw) ? undefined : numberAt(at);
    const next = tokens[at + 1];
    if (number === undefined || number < 2 || !next || tokens[at]!.mark) continue;
    // "iPhone 12 photos" are of any number.
    const before = tokens[at - 1]?.f;
    if (before !== undefined && !FILLER.has(before)) continue;
    const isMany =
      pluralKinds().has(next.f) || namesFileKind(next.raw) || namesSeveral(tokens.slice(at + 1, at + 4));
    if (isMany) return { count: number, from: at, to: at + 1 };
  }
  return undefined;
}

/** "Tres", "drei": one is mostly an article. */
function severalIn(lexicons: readonly Lexicon[], word: string | undefined): number | undefined {
  if (word === undefined || /^\d/.test(word)) return undefined;
  return lexicons
    .map((lexicon) => numberOf(lexicon, word))
    .find((number) => number !== undefined && number > 1);
}

/** Whether some tokens begin with papers: in the plural, where the language has one. */
function namesSeveral(tokens: readonly AskToken[]): boolean {
  const [hit] = familiesOf(tokens.map(({ raw }) => raw).join(' '));
  if (hit?.start !== 0) return false;
  return hit.plural || !familyById(hit.family)?.plurals[hit.lang];
}
