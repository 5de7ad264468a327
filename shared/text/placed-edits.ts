// The letters that somebody has changed in some markup. Where they can be read as changed in several places, the likeliest is meant.
import type { Change } from './markup-changes.ts';
import { type Pieces, WORD } from './markup-pieces.ts';
import { asOtherWords } from './other-words.ts';
import { computeMinimalEdit, type TextSplice } from './text-merge.ts';
import type { IsWriting } from './words.ts';

/** The letters `start` to `end` of the old text became `insert`, which begins at `at` in the new one. */
export interface Edit {
  start: number;
  end: number;
  insert: string;
  at: number;
}

/**
 * Within a word, only the letters that differ are changed. Where whole words must be told `apart`, one that has hardly any letter of
 * those before it is another one.
 */
export function lettersOf({ list, starts }: Pieces, changes: Change[], apart = false): Edit[] {
  return changes.flatMap(({ from, to, insert, at }) => {
    const [old, now] = [list.slice(from, to).join(''), insert.join('')];
    // Only cut elsewhere.
    if (old === now) return [];
    const whole = { start: starts[from]!, end: starts[to]!, insert: now, at };
    const kept = placeOfKept(old, now);
    if (kept > 0) {
      const end = whole.start + kept;
      return [
        { ...whole, end, insert: '' },
        { ...whole, start: end + now.length, insert: '', at: at + now.length },
      ];
    }
    const edit = old && now ? computeMinimalEdit(old, now) : null;
    const isOther = apart && edit !== null && edit.deleteCount > 0 && isAnotherWord(now, edit);
    const isCut = (text: string, place: number) => /<[^<>]*$|&#?\w*$/.test(text.slice(0, place));
    if (!edit || isOther || isCut(old, edit.index) || isCut(old, edit.index + edit.deleteCount)) return whole;
    if (isCut(now, edit.index + edit.insert.length)) return whole;
    const start = whole.start + edit.index;
    return { start, end: start + edit.deleteCount, insert: edit.insert, at: at + edit.index };
  });
}

/** Hardly any letter of the first word, or of the last one, has stood there before. */
function isAnotherWord(now: string, { index, insert }: TextSplice): boolean {
  const [[first], [last]] = [/^[\p{L}\p{M}\p{N}_]*/u.exec(now)!, /[\p{L}\p{M}\p{N}_]*$/u.exec(now)!] as const;
  const end = now.length - index - insert.length;
  return (index > 0 && index * 2 < first.length) || (end > 0 && end * 2 < last.length);
}

/** " cat and dog" became "c": of all that is gone, the beginning of a word is left. Otherwise it isn't found, and answers -1. */
function placeOfKept(old: string, now: string): number {
  if (!WORD.test(now)) return -1;
  const place = old.indexOf(now);
  const isCertain = place >= 0 && place === old.lastIndexOf(now) && !WORD.test(old[place - 1] ?? ' ');
  return isCertain && !/<[^<>]*$|&#?\w*$/.test(old.slice(0, place)) ? place : -1;
}

/** With the letters that other words only share with those before them. */
export function withOtherWords(edits: Edit[], base: string, caret = -1, isWriting?: IsWriting): Edit[] {
  return edits.map((edit, place) => {
    const { start, end, insert, at } = edit;
    if (start === end || /[<>]/.test(base.slice(start, end) + insert)) return edit;
    const [from, to] = [edits[place - 1]?.end, edits[place + 1]?.start];
    const other = asOtherWords(base, { index: start, deleteCount: end - start, insert }, from, to, isWriting);
    const typed = {
      start: other.index,
      end: other.index + other.deleteCount,
      insert: other.insert,
      at: at + other.index - start,
    };
    return isAtCaret(typed, caret) ? typed : edit;
  });
}

/** Whoever writes over some words, and hasn't just left the end of one, has the `caret` behind the first letters. Without one, anything counts. */
export function isAtCaret({ at, insert }: Edit, caret: number): boolean {
  return caret < 0 || (at < caret && caret <= at + insert.length);
}

/** By how much others are likelier to have written in a place than in another: beside what goes again, and rather behind it. */
type Likelier = (place: number) => number;

export function besideGoing(own: readonly Edit[]): Likelier {
  return (place) => {
    const going = own.find(({ start, end }) => start < end && (place === start || place === end));
    if (!going) return 0;
    return going.insert ? BESIDE_REPLACED : place === going.end ? BEHIND_WRITTEN : 0;
  };
}

const BESIDE_REPLACED = 3;
const BEHIND_WRITTEN = 0.25;

/** Each between its neighbours: what one takes away is no place for another. */
export function allPlaced(edits: Edit[], base: string, caret: number, likelier?: Likelier): Edit[] {
  const done: Edit[] = [];
  for (const [at, edit] of edits.entries()) {
    const within = { from: done.at(-1)?.end ?? 0, to: edits[at + 1]?.start ?? base.length };
    done.push(placed(edit, base, caret, within, likelier));
  }
  return done;
}

/**
 * "say. so" became "say. no. so": " no." may be new, ". no", or "no. ". What was typed last ends at the caret; else the
 * place is meant at which the fewest words are cut.
 */
function placed(
  edit: Edit,
  base: string,
  caret: number,
  within: { from: number; to: number },
  likelier: Likelier = () => 0,
): Edit {
  if (edit.start !== edit.end) return edit.insert ? edit : placedRemoval(edit, base, within);
  if (!edit.insert) return edit;
  let best = edit;
  const cutsAt = (one: Edit) => cutsOf(one, base, caret) - likelier(one.start);
  let bestCuts = cutsAt(edit);
  const tryFrom = (step: (from: Edit) => Edit | null) => {
    let now = step(edit);
    for (let steps = 1; now && steps <= Math.max(edit.insert.length, LONGEST_ALIKE); steps++) {
      const cuts = cutsAt(now);
      if (cuts < bestCuts) [best, bestCuts] = [now, cuts];
      now = step(now);
    }
  };
  tryFrom(({ start, insert, at }) => {
    const letter = insert.at(-1)!;
    if (start <= within.from || base[start - 1] !== letter || /[<>&;]/.test(letter)) return null;
    return { start: start - 1, end: start - 1, insert: letter + insert.slice(0, -1), at: at - 1 };
  });
  tryFrom(({ start, insert, at }) => {
    const letter = insert[0]!;
    if (start >= within.to || base[start] !== letter || /[<>&;]/.test(letter)) return null;
    return { start: start + 1, end: start + 1, insert: insert.slice(1) + letter, at: at + 1 };
  });
  return best;
}

/** "bbay" became "bay": the first letter went or the second. Likewise, the fewest words are cut. */
function placedRemoval(edit: Edit, base: string, within: { from: number; to: number }): Edit {
  const cuts = ({ start, end }: Edit) =>
    Number(cutsWord(lastOf(base, start), firstOf(base, start))) +
    Number(cutsWord(lastOf(base, end), firstOf(base, end)));
  const moved = ({ start, end, at }: Edit, by: number) => ({
    start: start + by,
    end: end + by,
    insert: '',
    at: at + by,
  });
  const isSame = (one: number, other: number) => base[one] === base[other] && !/[<>&;]/.test(base[one]!);
  let best = edit;
  let now = edit;
  while (now.start > within.from && isSame(now.start - 1, now.end - 1)) {
    now = moved(now, -1);
    if (cuts(now) < cuts(best)) best = now;
  }
  now = edit;
  while (now.end < within.to && isSame(now.start, now.end)) {
    now = moved(now, 1);
    if (cuts(now) < cuts(best)) best = now;
  }
  return best;
}

/**
 * "very good" became "good": "very " went. Where others have written right behind "very", the space that follows is theirs, and the one
 * before it went, if there was one, unless it keeps their words apart from those before.
 */
export function besideWritten(edits: Edit[], written: Edit[], base: string): Edit[] {
  return edits.map((edit, place) => {
    const { start, end, insert, at } = edit;
    if (insert || end - start < 2) return edit;
    const wordsIn = (from: number, to: number) =>
      written
        .filter((one) => from <= one.start && one.end < to)
        .map((one) => one.insert.replace(/<[^<>]*>/g, ''))
        .join('');
    // The last word went with the space before it, which keeps apart what they have written behind that.
    if (/\s/.test(base[start]!) && /^[\p{L}\p{N}]/u.test(wordsIn(start + 1, end)))
      return { ...edit, start: start + 1 };
    if (!/\s/.test(base[end - 1]!)) return edit;
    const isBeside = written.some((one) => one.start === end - 1 && one.end === one.start);
    // So does the space behind several words, where they have written between these.
    if (!isBeside) return /[\p{L}\p{N}]$/u.test(wordsIn(start + 1, end - 1)) ? { ...edit, end: end - 1 } : edit;
    const behind = wordsIn(end - 1, end);
    const isBehindSpace = start > (edits[place - 1]?.end ?? 0) && base[start - 1] === base[end - 1];
    if (isBehindSpace && !wordsIn(start, end - 1) && !/^[\p{L}\p{N}]/u.test(behind))
      return { start: start - 1, end: end - 1, insert, at: at - 1 };
    // Where only a link or bold letters end, no space is needed.
    return behind ? { ...edit, end: end - 1 } : edit;
  });
}

/** Of "so so so", somebody may have written any. */
const LONGEST_ALIKE = 100;

function cutsWord(before = ' ', after = ' '): boolean {
  return !/[\s<>]/.test(before + after);
}

function cutsOf({ start, insert, at }: Edit, base: string, caret: number): number {
  const end = at + insert.length;
  if (end === caret) return -1;
  const cuts =
    Number(cutsWord(lastOf(base, start), firstOf(insert))) +
    Number(cutsWord(lastOf(insert), firstOf(base, start)));
  // A space can have been put behind it.
  return at < caret && caret < end ? cuts - 0.5 : cuts;
}

/** The character in front of a place. A space that doesn't break is as good as any. */
function lastOf(text: string, end = text.length): string | undefined {
  return text.endsWith('&nbsp;', end) ? ' ' : text[end - 1];
}

function firstOf(text: string, start = 0): string | undefined {
  return text.startsWith('&nbsp;', start) ? ' ' : text[start];
}
