// While somebody was cut off, they and a colleague have changed the same words. Put together letter by letter, "12 €" that became "14 €"
// here and "15 €" there would say "145 €". Such a line is put together word by word: both prices stand there.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { smallestEdit } from '#shared/text/smallest-edit.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { mergeWords } from '#shared/text/text-merge-words.ts';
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

/** What mends the text `now`, made of both sides, from its end to its start. `mine` and `theirs` are the document before that. */
export function linesOfBoth(text: Y.Text, now: string, mine: Y.Snapshot, theirs: Y.Snapshot): TextSplice[] {
  const runs = runsOfBoth(text, mine, theirs);
  const corrections = correctionsOfGone(runs);
  const lines: TextSplice[] = [];
  let end = 0;
  for (const at of mixedWords(runs)) {
    if (at < end || isInTag(now, at)) continue;
    const line = lineAround(now, at);
    if (!line) continue;
    end = line.end + 1;
    const [from, here, there] = [
      lettersIn(runs, line, (run) => run.isGone || (run.isMine && run.isTheirs)),
      lettersIn(runs, line, (run) => run.isMine && !corrections.has(run)),
      lettersIn(runs, line, (run) => run.isTheirs && !corrections.has(run)),
    ] as const;
    const words = [from, here, there].every(isOneLine) ? wordsOfBoth(from, here, there) : null;
    const change = words !== null && isWhole(words) && wholeWords(now.slice(line.start, line.end), words);
    if (change && !change.insert.includes(ELEMENT_ID_ATTR))
      lines.unshift({ ...change, index: line.start + change.index });
  }
  return lines;
}

/** Where both have written nearly all of it anew, both versions stay readable. */
function wordsOfBoth(from: string, mine: string, theirs: string): string | null {
  if (from === mine || from === theirs) return from === mine ? theirs : mine;
  const [before, here, there] = [from, mine, theirs].map(wordsIn) as [string[], string[], string[]];
  const kept = before.filter((word) => here.includes(word) && there.includes(word));
  const areApart = here.length > 0 && there.length > 0 && kept.length * 3 <= before.length;
  return areApart ? `${theirs} ${mine}` : (mergeWords(from, mine, theirs)?.trimStart() ?? null);
}

function wordsIn(markup: string): string[] {
  return markup.replace(/<[^<>]*>/g, ' ').match(/[\p{L}\p{M}\p{N}]+(?:[.,:/-]\p{Nd}+)*/gu) ?? [];
}

/** Whoever else is there would take letters of one word that come at several places for words of their own. */
function wholeWords(before: string, after: string): TextSplice | null {
  const edit = smallestEdit(before, after);
  if (!edit) return null;
  let start = edit.index;
  let end = edit.index + edit.deleteCount;
  while (start > 0 && !/[\s>]/.test(before[start - 1]!)) start--;
  while (end < before.length && !/[\s<]/.test(before[end]!)) end++;
  return {
    index: start,
    deleteCount: end - start,
    insert: after.slice(start, after.length - before.length + end),
  };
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
      if (isMine || isTheirs) runs.push({ text: content.str.slice(from, to), isMine, isTheirs, isGone, at });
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
    if (mine && theirs && (isCut || areInWord || areBoth(/\d/))) places.push(start);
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
function correctionsOfGone(runs: readonly Run[]): ReadonlySet<Run> {
  return new Set(
    runs.filter((run, at) => {
      if (run.isGone || run.isMine === run.isTheirs || !/^\p{L}{1,2}$/u.test(run.text)) return false;
      const [before, after] = [runs[at - 1], runs[at + 1]];
      const around = [
        ENDS_IN_WORD.test(before?.text ?? '') && before,
        BEGINS_IN_WORD.test(after?.text ?? '') && after,
      ];
      const letters = around.filter((one) => !!one);
      return letters.length > 0 && letters.every((one) => one.isGone && one.isMine === run.isMine);
    }),
  );
}

const BEGINS_IN_WORD = /^[\p{L}\p{M}\p{N}]/u;
const ENDS_IN_WORD = /[\p{L}\p{M}\p{N}]$/u;

/** What a paragraph, cell or box holds, when that is only words. */
function lineAround(now: string, at: number): { start: number; end: number } | null {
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

function lettersIn(
  runs: readonly Run[],
  { start, end }: { start: number; end: number },
  isThere: (run: Run) => boolean,
): string {
  return runs
    .filter((run) => isThere(run) && run.at <= end && run.at + (run.isGone ? 0 : run.text.length) >= start)
    .map(({ text, isGone, at }) => (isGone ? text : text.slice(Math.max(start - at, 0), end - at)))
    .join('');
}

function isOneLine(markup: string): boolean {
  return (markup.match(/<[^<>]*>?/g) ?? []).every((tag) => INLINE.test(tag));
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
