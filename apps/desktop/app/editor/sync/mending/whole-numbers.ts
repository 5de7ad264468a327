// A price, a date or a time is one thing. Two people change "12 €" at the same moment, one to "14 €", the other to "15 €": put together
// letter by letter it would say "145 €", which nobody has set. So whoever changes a number puts in a whole one, and both stand there.
import { FIELD_ATTR } from '#shared/documents/document-markup.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/** Whose letter it is, when it has only just come. */
export type Typing = 'own' | 'others' | null;

export interface WholeNumbers {
  splices: readonly TextSplice[];
  /** Somebody else is typing a number that the person has changed: theirs stands beside it. */
  areBeside: boolean;
}

/**
 * The splices, from the end of the text `now` to its start, with each number whole that they change a part of. Who is still typing one goes
 * on in it. `typingAt` tells of each place in the text.
 */
export function wholeNumbers(
  now: string,
  splices: readonly TextSplice[],
  typingAt: (place: number) => Typing,
): WholeNumbers {
  const whole: TextSplice[] = [];
  let areBeside = false;
  for (let at = 0; at < splices.length; at++) {
    const [last, one] = [whole.at(-1), splices[at]!];
    const number = isOfWords(now, one) && !addsLetters(one) ? numberAround(now, one) : null;
    if (!number || (last && number.index + number.length > last.index)) {
      whole.push(one);
      continue;
    }
    const { index, length } = number;
    // It may have changed in several places, such as the hours and the minutes.
    let end = at + 1;
    while (end < splices.length && splices[end]!.index >= index) end++;
    const parts = splices.slice(at, end);
    const next = splices[end];
    const isApart =
      parts.every((part) => isOfWords(now, part)) && !(next && next.index + next.deleteCount > index);
    const typing = Array.from({ length }, (_, place) => typingAt(index + place));
    // Whoever only takes digits away types no number of their own, and a total or a page number is typed by nobody. Nor is a word one.
    const isTheirs = typing.some((who, place) => who === 'others' && /\p{N}/u.test(now[index + place]!));
    const isCorrected =
      typing.includes('others') &&
      (!isTheirs || isWorkedOut(now, index) || parts.every(({ insert }) => insert === ''));
    if (!isApart || isCorrected || typing.includes('own')) {
      whole.push(one);
      continue;
    }
    const inNumber = parts.map((part) => ({ ...part, index: part.index - index }));
    const insert = withSplices(now.slice(index, index + length), inNumber);
    if (typing.includes('others')) {
      areBeside = true;
      whole.push(...besideOthers(index, typing, insert));
    } else whole.push({ index, deleteCount: length, insert });
    at = end - 1;
  }
  return { splices: whole, areBeside };
}

/** The page itself writes it: the result of a formula, a field, or what a chart says. */
function isWorkedOut(now: string, index: number): boolean {
  return WORKED_OUT.test(now.slice(Math.max(0, index - FARTHEST), index));
}

/** Such an element's tag, and what of it stands before the number, which may be bold. */
const WORKED_OUT = new RegExp(
  `<(?:text\\b|[^<>]* (?:${GRID_ATTRS.formula}|${FIELD_ATTR})=)[^<>]*>(?:<\\w[^<>]*>|[^<>])*$`,
);
const FARTHEST = 2000;

/** Puts the number in front of the letters of the others, who go on behind these. */
function besideOthers(index: number, typing: readonly Typing[], number: string): TextSplice[] {
  const gone = typing.flatMap((who, at) =>
    who === 'others' ? [] : [{ index: index + at, deleteCount: 1, insert: '' }],
  );
  return [...gone.reverse(), { index, deleteCount: 0, insert: `${number} ` }];
}

/** What is read as one: "1,200.50", "10:30", "12.5.2026", and "A4", too. */
const NUMBER = /[\p{L}\p{M}\p{N}]+(?:[.,:/-]\p{N}+)*/gu;
const ONLY_DIGITS = /^[\p{N}.,:/-]+$/u;
const LONGEST = 40;

function isOfWords(now: string, { index, deleteCount, insert }: TextSplice): boolean {
  return (
    insert.length + deleteCount <= LONGEST &&
    !/[<>&;]/.test(insert + now.slice(index, index + deleteCount)) &&
    !isInTag(now, index)
  );
}

/** Whoever begins a word in front of a number, or makes "3" to "3pm", sets no other one. */
function addsLetters({ deleteCount, insert }: TextSplice): boolean {
  return deleteCount === 0 && !/\p{N}/u.test(insert);
}

interface Stretch {
  index: number;
  length: number;
}

/** What the splice changes a part of, before it or behind it, or puts another one in place of. Null where that is no number. */
function numberAround(now: string, { index, deleteCount, insert }: TextSplice): Stretch | null {
  const end = index + deleteCount;
  const before = /[^\s<>&;]*$/.exec(now.slice(Math.max(0, index - LONGEST), index))![0];
  const behind = /^[^\s<>&;]*/.exec(now.slice(end, end + LONGEST))![0];
  if (!/\p{N}/u.test(before + now.slice(index, end) + insert + behind)) return null;
  let [left, right] = [0, 0];
  for (const changed of [now.slice(index, end), insert]) {
    const text = before + changed + behind;
    const [from, to] = [before.length, text.length - behind.length];
    for (const { 0: word, index: start } of text.matchAll(NUMBER)) {
      const last = start + word.length;
      if (!/\p{N}/u.test(word)) continue;
      if (start < from && last > from) left = Math.max(left, from - start);
      if (start < to && last > to) right = Math.max(right, last - to);
    }
  }
  const isAnother = [now.slice(index, end), insert].every((text) => ONLY_DIGITS.test(text));
  return left + right > 0 || isAnother ? { index: index - left, length: left + deleteCount + right } : null;
}
