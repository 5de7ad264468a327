// While somebody was cut off, they and a colleague have changed the same words. Put together letter by letter, "12 €" that became "14 €"
// here and "15 €" there would say "145 €". Such a line is put together word by word: both prices stand there.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { longestCommon, mergeWords } from '#shared/text/text-merge-words.ts';
import type { LetterGap } from '../done-alike.ts';
import { placeOf } from '../letters.ts';
import { splice, textNow } from '../shared-text.ts';
import { INLINE } from './homeless-words.ts';

/** Letters that have stood on at least one side alone. */
interface Run {
  text: string;
  isMine: boolean;
  isTheirs: boolean;
  /** One side has deleted them. */
  isGone: boolean;
  /** Its place in the text of both. */
  at: number;
}

/**
 * One side has corrected a letter or two in a word that the other has taken away, perhaps with the whole paragraph. Answers what takes these
 * away, too, from the end of the text to its start.
 */
export function correctionsLeft(text: Y.Text, mine: Y.Snapshot, theirs: Y.Snapshot): TextSplice[] {
  const now = textNow(text);
  const runs = runsOfBoth(text, mine, theirs);
  // What the other side has only moved stands elsewhere, and what was written there goes along.
  const isMoved = (before?: Run, after?: Run) => {
    const around = [before?.text.slice(-AROUND) ?? '', after?.isGone ? after.text.slice(0, AROUND) : ''];
    return before?.isGone === true && around.some((words) => words.length > AROUND / 2 && now.includes(words));
  };
  return runs
    .filter(
      (run, at) => isCorrectionOfGone(run, runs[at - 1], runs[at + 1]) && !isMoved(runs[at - 1], runs[at + 1]),
    )
    .map((run) => ({ index: run.at, deleteCount: run.text.length, insert: '' }))
    .reverse();
}

const AROUND = 20;

/** A line of the text of both, and what mends it, from its end to its start. */
export interface LineOfBoth {
  index: number;
  text: string;
  splices: TextSplice[];
  /** It may move. */
  place: Y.RelativePosition;
}

/** Those of the text `now`, made of both sides, that need it. `mine` and `theirs` are the document before that. */
export function linesOfBoth(text: Y.Text, now: string, mine: Y.Snapshot, theirs: Y.Snapshot): LineOfBoth[] {
  const runs = runsOfBoth(text, mine, theirs);
  const lines: LineOfBoth[] = [];
  let end = 0;
  for (const at of mixedWords(runs)) {
    if (at < end || isInTag(now, at)) continue;
    const line = lineAround(now, at);
    if (!line) continue;
    end = line.end + 1;
    const [from, here, there] = [
      lettersIn(runs, line, (run) => run.isGone || (run.isMine && run.isTheirs)),
      lettersIn(runs, line, (run) => run.isMine),
      lettersIn(runs, line, (run) => run.isTheirs),
    ] as const;
    const words = [from, here, there].every(isOneLine) ? wordsOfBoth(from, here, there) : null;
    if (words === null || !isWhole(words)) continue;
    const splices = aroundTheirs(runs, line, words);
    const { start: index, end: last } = line;
    const place = Y.createRelativePositionFromTypeIndex(text, index);
    if (splices) lines.push({ index, text: now.slice(index, last), splices, place });
  }
  return lines;
}

/** Whether a gap between two words lies in one of them. */
export function isInLine(shared: Y.Text, lines: readonly LineOfBoth[], { second }: LetterGap): boolean {
  const at = lines.length > 0 ? placeOf(shared, second)! : 0;
  return lines.some(({ index, text }) => index <= at && at <= index + text.length);
}

/** Mends those that still say what they said. From the last to the first, so that one reading of a long page serves all of them. */
export function mendLines(shared: Y.Text, lines: readonly LineOfBoth[]): void {
  const whole = textNow(shared);
  const placed = lines.map((line) => ({
    ...line,
    start: Y.createAbsolutePositionFromRelativePosition(line.place, shared.doc!)?.index ?? 0,
  }));
  placed.sort((one, other) => other.start - one.start);
  for (const [at, { start, text, splices }] of placed.entries()) {
    if (start === placed[at - 1]?.start || !whole.startsWith(text, start)) continue;
    const here = splices.map((one) => ({ ...one, index: start + one.index }));
    splice(shared, here);
  }
}

/** Where both have written nearly all of it anew, both versions stay readable. */
function wordsOfBoth(from: string, mine: string, theirs: string): string | null {
  if (from === mine || from === theirs) return from === mine ? theirs : mine;
  const [before, here, there] = [from, mine, theirs].map(wordsIn) as [string[], string[], string[]];
  const kept = before.filter((word) => here.includes(word) && there.includes(word));
  const isAnew = (words: string[]) =>
    words.length >= SENTENCE && words.filter((word) => before.includes(word)).length * 3 <= words.length;
  const areApart =
    here.length > 0 &&
    there.length > 0 &&
    (kept.length === 0 || (kept.length * 3 <= before.length && (isAnew(here) || isAnew(there))));
  return areApart ? `${theirs} ${mine}` : (mergeWords(from, mine, theirs)?.trimStart() ?? null);
}

/** Of so many words, some may stand there twice. */
const SENTENCE = 6;

function wordsIn(markup: string): string[] {
  return markup.replace(/<[^<>]*>/g, ' ').match(/[\p{L}\p{M}\p{N}]+(?:[.,:/-]\p{Nd}+)*/gu) ?? [];
}

/**
 * What makes the line say so, from its end to its start. The letters of the others stay: several who come back at once would put each their
 * own copy in the place of these.
 */
function aroundTheirs(runs: readonly Run[], { start, end }: Line, words: string): TextSplice[] | null {
  const splices: TextSplice[] = [];
  /** Where each of the letters stands that aren't only this person's. */
  const places: number[] = [];
  let rest = '';
  for (const { text, isTheirs, isGone, at } of runs) {
    const [from, to] = [Math.max(start, at), Math.min(end, at + text.length)];
    if (isGone || from >= to) continue;
    const letters = text.slice(from - at, to - at);
    if (!isTheirs) splices.push({ index: from - start, deleteCount: to - from, insert: '' });
    else for (let place = from; place < to; place++) places.push(place - start);
    if (isTheirs) rest += letters;
  }
  const pairs = lettersWithin(rest, words) ?? longestCommon([...rest], [...words]);
  if (!pairs || rest.length !== [...rest].length || words.length !== [...words].length) return null;
  let [old, next] = [0, 0];
  for (const [at, is] of [...pairs, [rest.length, words.length] as const]) {
    const behind = old > 0 ? places[old - 1]! + 1 : 0;
    if (is > next) splices.push({ index: behind, deleteCount: 0, insert: words.slice(next, is) });
    for (; old < at; old++) splices.push({ index: places[old]!, deleteCount: 1, insert: '' });
    [old, next] = [at + 1, is + 1];
  }
  const isSame = splices.length === 0;
  // What comes in front of a letter that goes is put there last.
  return isSame
    ? null
    : splices.sort((one, other) => other.index - one.index || other.deleteCount - one.deleteCount);
}

/** The places of all letters of one text in the other, each as early as it can be. */
function lettersWithin(text: string, other: string): [number, number][] | null {
  const pairs: [number, number][] = [];
  let is = 0;
  for (let at = 0; at < text.length; at++, is++) {
    is = other.indexOf(text[at]!, is);
    if (is < 0) return null;
    pairs.push([at, is]);
  }
  return pairs;
}

function runsOfBoth(text: Y.Text, mine: Y.Snapshot, theirs: Y.Snapshot): Run[] {
  const runs: Run[] = [];
  let at = 0;
  for (let item = text._start; item; item = item.right) {
    if (!(item.content instanceof Y.ContentString)) continue;
    const { deleted: isGone, content, id } = item;
    const isOn = ({ sv, ds }: Y.Snapshot) => {
      const known = sv.get(id.client) ?? 0;
      return (clock: number) => clock < known && !(isGone && Y.isDeleted(ds, Y.createID(id.client, clock)));
    };
    const [isInMine, isInTheirs] = [isOn(mine), isOn(theirs)];
    const { length } = content.str;
    for (let from = 0, to = 0; from < length; from = to) {
      const [isMine, isTheirs] = [isInMine(id.clock + from), isInTheirs(id.clock + from)];
      do to++;
      while (to < length && isInMine(id.clock + to) === isMine && isInTheirs(id.clock + to) === isTheirs);
      if (isMine || isTheirs)
        runs.push({
          text: content.str.slice(from, to),
          isMine,
          isTheirs,
          isGone,
          at,
        });
      if (!isGone) at += to - from;
    }
  }
  return runs;
}

/** Where both have changed something with no letter between that has stayed. A number is one thing, whichever of its digits they have changed. */
function mixedWords(runs: readonly Run[]): number[] {
  const places: number[] = [];
  let [before, mine, theirs, isCut] = ['', '', '', false];
  let start = 0;
  const end = (after: string) => {
    const areBoth = (pattern: RegExp) => pattern.test(mine) && pattern.test(theirs);
    const areInWord =
      (ENDS_IN_WORD.test(before) && areBoth(BEGINS_IN_WORD)) ||
      (BEGINS_IN_WORD.test(after) && areBoth(ENDS_IN_WORD));
    if (mine && theirs && (isCut || areInWord)) places.push(start);
    [before, mine, theirs, isCut] = [after, '', '', false];
  };
  for (const { text, isMine, isTheirs, isGone, at } of runs) {
    if (isMine && isTheirs) {
      if ((mine || theirs) && /^[\d.,:/]+$/.test(text)) continue;
      end(text);
      continue;
    }
    if (!mine && !theirs) start = at;
    isCut ||= isGone;
    // What only they still have, this person has deleted.
    if (isMine === isGone) theirs += text;
    else mine += text;
  }
  end('');
  return places;
}

/** One letter or two in a word that the other side has taken away. */
function isCorrectionOfGone(run: Run, before?: Run, after?: Run): boolean {
  if (run.isGone || run.isMine === run.isTheirs || !/^\p{L}{1,2}$/u.test(run.text)) return false;
  const around = [
    ENDS_IN_WORD.test(before?.text ?? '') && before,
    BEGINS_IN_WORD.test(after?.text ?? '') && after,
  ];
  const letters = around.filter((one) => !!one);
  return letters.length > 0 && letters.every((one) => one.isGone && one.isMine === run.isMine);
}

const BEGINS_IN_WORD = /^[\p{L}\p{M}\p{N}]/u;
const ENDS_IN_WORD = /[\p{L}\p{M}\p{N}]$/u;

interface Line {
  start: number;
  end: number;
}

/** What a paragraph, cell or box holds, when that is only words. */
function lineAround(now: string, at: number): Line | null {
  let start = at;
  let tag = '';
  do {
    const close = now.lastIndexOf('>', start - 1);
    const open = start > 0 && close > 0 ? now.lastIndexOf('<', close) : -1;
    if (open < 0) return null;
    tag = now.slice(open, close + 1);
    start = INLINE.test(tag) ? open : close + 1;
  } while (INLINE.test(tag));
  if (/^<(?:\/|!|script|style)/i.test(tag)) return null;
  let end = now.indexOf('<', at);
  while (end >= 0 && INLINE.test(now.slice(end, now.indexOf('>', end) + 1))) end = now.indexOf('<', end + 1);
  return end >= 0 && now.startsWith('</', end) ? { start, end } : null;
}

function lettersIn(runs: readonly Run[], { start, end }: Line, isThere: (run: Run) => boolean): string {
  return runs
    .filter((run) => isThere(run) && run.at <= end && run.at + (run.isGone ? 0 : run.text.length) >= start)
    .map(({ text, isGone, at }) => (isGone ? text : text.slice(Math.max(start - at, 0), end - at)))
    .join('');
}

function isOneLine(markup: string): boolean {
  const areTagsWhole = !/^[^<]*>|<[^>]*$/.test(markup);
  return areTagsWhole && (markup.match(/<[^<>]*>/g) ?? []).every((tag) => INLINE.test(tag));
}

/** Each formatting that begins in it ends there. */
function isWhole(markup: string): boolean {
  const open: string[] = [];
  for (const [, slash, name] of markup.matchAll(/<(\/?)([a-z]+)/gi)) {
    if (/^(?:br|wbr|img)$/i.test(name!)) continue;
    if (!slash) open.push(name!);
    else if (open.pop() !== name) return false;
  }
  return open.length === 0;
}
