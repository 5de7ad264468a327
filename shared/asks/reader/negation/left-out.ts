// Which parts of an ask say what is not wanted. English and Vietnamese are read word by word; the other languages by the
// words that each has for it.

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../../records/ask-token.ts';
import type { TimeReading } from '../../records/time-reading.ts';
import { bothEnds } from '../../time/bounds.ts';
import { readWhen } from '../../time/read-when.ts';
import { askTokens } from '../../time/tokens.ts';
import { OPEN_FROM, OPEN_TO } from '../../time/windows.ts';
import { askLocales } from '../../words/ask-locales.ts';
import { isYearWord, wordSet } from '../ask-words.ts';
import { boundYears } from '../bound-years.ts';
import { type ExceptPattern, exceptRes, NEG_LATIN } from './except-words.ts';
import { negLead, VI_BOUNDS, viBoundAt } from './neg-lead.ts';
import { negKind, negStop, negWords } from './neg-words.ts';

export interface LeftOut {
  /** Its tokens, from the word that begins it up to the one after its end. */
  from: number;
  to: number;
  /** What is not wanted, a group of folded words for each thing. */
  not: string[][];
  /** The times that are wanted for it: "not before 2010" asks for all since. */
  when?: TimeReading[];
}

/** Go on with what is left out: "not the scans or screenshots". */
const JOINS = wordSet('or nor and hoac hay va');
/** Begin something else, once a thing was named. */
const ENDS = wordSet(
  'but with without that which who where taken made sent from in on at of for by about over under longer shorter bigger smaller larger more less before after since until during please pls thanks tu cua trong o nhung',
);
const MOST_WORDS = 3;
const MOST_THINGS = 4;

/** The parts of an ask that leave something out, from left to right. */
export function leftOut(ask: string, tokens: readonly AskToken[], quoted: Uint8Array): LeftOut[] {
  const parts: LeftOut[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const lead = quoted[at] ? 0 : negLead(tokens, at) || Number(isAllBut(tokens, at));
    const part = lead ? partAfter(tokens, at, lead) : undefined;
    if (!part) continue;
    parts.push(part);
    at = part.to - 1;
  }
  return (parts.length > 0 ? parts : foreignParts(ask, tokens)).map(
    (part) => withinBounds(tokens, part) ?? withAllYears(tokens, part),
  );
}

/** Which years lie between two is the same on any day. */
const ANY_DAY = Date.UTC(2024, 9, 15, 12);
const MOST_TOKENS = 8;

/** "Not from 2019 to 2021" leaves out 2020, too, and wants nothing of 2021. */
function withAllYears(tokens: readonly AskToken[], part: LeftOut): LeftOut {
  if (!part.not.every(([word]) => isYearWord(word))) return part;
  const rest = tokens.slice(part.from, part.from + MOST_TOKENS);
  const said = rest.map(({ raw }) => raw).join(' ');
  const [first, last, ...others] = boundYears(said, ANY_DAY);
  if (first === undefined || last === undefined || others.length > 0) return part;
  // "Not from 2012, before 2010 or after 2019" has two bounds, and names no range.
  const { when } = readWhen(askTokens(said), { now: ANY_DAY });
  if (!when.some(({ bound }) => bound === 'between')) return part;
  const end = rest.findLastIndex(({ f }) => f === String(last));
  const years = Array.from({ length: Math.max(0, last - first + 1) }, (_, step) => [String(first + step)]);
  return { ...part, to: Math.max(part.to, part.from + end + 1), not: years };
}

/** "Not before 2010 or after 2019" asks for the years from 2010 to 2019. */
function withinBounds(tokens: readonly AskToken[], part: LeftOut): LeftOut | undefined {
  const isOfBound = (word: string) => isYearWord(word) || ENDS.has(word) || VI_BOUNDS.has(word);
  if (!part.not.flat().every(isOfBound)) return undefined;
  const { when } = readWhen(tokens.slice(part.from, part.to), { now: ANY_DAY });
  const wanted = when.map((time): TimeReading => {
    const { bound, from, to } = time;
    const rest = bound === 'before' ? { from: to, to: OPEN_TO } : { from: OPEN_FROM, to: from };
    return { ...time, ...rest, span: [part.from, part.to], bound: bound === 'before' ? 'after' : 'before' };
  });
  const areBounds = when.every(({ bound }) => bound === 'before' || bound === 'after');
  return when.length > 0 && areBounds ? { ...part, not: [], when: bothEnds(wanted) } : undefined;
}

const ALL = wordSet('anything everything all');

/** Before "trừ", where it means a deduction. */
const DEDUCTS = wordSet('khau giam bu loai can tien bi');

/** "Everything but the drafts", "hóa đơn trừ điện" */
function isAllBut(tokens: readonly AskToken[], at: number): boolean {
  const before = tokens[at - 1]?.f;
  if (before === undefined) return false;
  if (tokens[at]!.raw.toLowerCase() === 'trừ') return !DEDUCTS.has(before);
  return tokens[at]!.f === 'but' && ALL.has(before) && negLead(tokens, at + 1) === 0;
}

function partAfter(tokens: readonly AskToken[], from: number, lead: number): LeftOut | undefined {
  const not: string[][] = [];
  let at = from + lead;
  let to = at;
  while (not.length < MOST_THINGS) {
    const thing = thingAt(tokens, at);
    if (!thing) break;
    not.push(thing.words);
    to = thing.to;
    if (!JOINS.has(tokens[to]?.f ?? '') || tokens[to - 1]?.sep) break;
    at = to + 1;
  }
  // "Except the paid ones"
  if (tokens[to]?.f === 'ones' || tokens[to]?.f === 'one') to++;
  return not.length > 0 ? { from, to, not } : undefined;
}

/** One thing that is left out: the glue before it, and at most three words. */
function thingAt(tokens: readonly AskToken[], from: number): { words: string[]; to: number } | undefined {
  let to = from;
  let count = 0;
  for (; to < tokens.length && count < MOST_WORDS; to++) {
    const { f } = tokens[to]!;
    const isWord = !negStop().has(f) || negKind(f);
    const isEnd = ENDS.has(f) || viBoundAt(tokens, to);
    if (count > 0 && (!isWord || isEnd || JOINS.has(f) || negLead(tokens, to) > 0)) break;
    if (isWord && !isEnd) count++;
    if (tokens[to]!.sep) {
      to++;
      break;
    }
  }
  const said = tokens.slice(from, to).map(({ raw }) => raw);
  const words = negWords(said.join(' '), false);
  return words.length > 0 ? { words, to } : undefined;
}

const PART_ENDS = /[,;:.!?()、。，；！？]/u;
const LOOSE_END = /[,;:.!?()、。，；！？\s]|的|の|嘅/u;

function foreignParts(ask: string, tokens: readonly AskToken[]): LeftOut[] {
  const locales = askLocales(ask);
  const text = ask.normalize('NFC');
  return exceptRes()
    .filter(({ id }) => id !== 'vi' && locales.includes(id))
    .slice(0, 1)
    .flatMap((row) => [
      ...[...(row.before ? text.matchAll(row.before) : [])]
        .filter(
          ({ 0: marker, index }) =>
            !(row.gated && NEG_LATIN.test(marker) && text.slice(0, index).trim() === ''),
        )
        .map(({ 0: marker, index }) =>
          partOf(tokens, row, marker, pieceAfter(text, index + marker.length, row), 'before'),
        ),
      ...[...(row.after ? text.matchAll(row.after) : [])].map(({ 0: marker, index }) =>
        partOf(tokens, row, marker, pieceBefore(text, index, row), 'after'),
      ),
    ])
    .filter((part) => part !== undefined);
}

/** What stands behind a marker: up to a sign, or the first few words of weight. */
function pieceAfter(text: string, at: number, row: ExceptPattern): string {
  const rest = text.slice(at, at + 80);
  const piece = rest.slice(0, endOf(rest, row.loose ? LOOSE_END : PART_ENDS, row.loose));
  if (row.loose) {
    const end = row.after ? piece.search(new RegExp(row.after.source, 'iu')) : -1;
    return end < 0 ? piece : piece.slice(0, end);
  }
  const words = piece.trim().split(/\s+/);
  const first = words.findIndex((word) => !negStop().has(foldText(word)) || negKind(foldText(word)));
  const next = words.findIndex((word, index) => index > first && negStop().has(foldText(word)));
  return first < 0
    ? ''
    : words.slice(0, Math.min(first + MOST_WORDS, next < 0 ? words.length : next)).join(' ');
}

/** What stands before one: the word next to it. */
function pieceBefore(text: string, at: number, row: ExceptPattern): string {
  const before = text.slice(Math.max(0, at - 40), at).trimEnd();
  if (!row.loose) return before.split(/\s+/).at(-1) ?? '';
  const characters = [...before];
  const start = characters.findLastIndex((character) => LOOSE_END.test(character));
  return characters.slice(start + 1).join('');
}

function endOf(text: string, pattern: RegExp, isLoose: boolean): number {
  const skipped = isLoose ? text.length - text.trimStart().length : 0;
  const end = text.slice(skipped).search(pattern);
  return end < 0 ? text.length : skipped + end;
}

function partOf(
  tokens: readonly AskToken[],
  row: ExceptPattern,
  marker: string,
  piece: string,
  side: 'before' | 'after',
): LeftOut | undefined {
  const things = piece
    .split(new RegExp(`\\s(?:${row.join.source})\\s`, 'iu'))
    .filter((thing) => typeof thing === 'string');
  const not = things.map((thing) => negWords(thing, row.loose)).filter((words) => words.length > 0);
  if (not.length === 0) return undefined;
  const said = (side === 'before' ? [marker, piece] : [piece, marker]).join(row.loose ? '' : ' ');
  const [from, to] = placeOf(tokens, askTokens(said)) ?? placeOf(tokens, askTokens(piece)) ?? [0, 0];
  return { from, to, not };
}

/** Where some tokens stand among those of the ask. */
export function placeOf(
  tokens: readonly AskToken[],
  said: readonly AskToken[],
): [from: number, to: number] | undefined {
  if (said.length === 0) return undefined;
  const from = tokens.findIndex((_, at) => said.every(({ f }, step) => tokens[at + step]?.f === f));
  return from < 0 ? undefined : [from, from + said.length];
}
