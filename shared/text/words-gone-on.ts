// Somebody takes words away, or writes over them, while somebody else goes on in one: it stays, and is whole.
import type { Edit } from './placed-edits.ts';
import { endOfWord, runTogether, startOfWord, WORDS } from './words.ts';

/**
 * One side's edits of a text without the removal of words in which the other has written. `caretAt` is where the other is just writing,
 * or -1.
 */
export function leavingWords(
  base: string,
  own: readonly Edit[],
  others: readonly Edit[],
  caretAt = -1,
): Edit[] {
  const kept = leavingSpace(base, own, others, caretAt);
  const isWritten = others.some(({ start, end, insert }) => insert && start <= caretAt && caretAt <= end);
  const writing = caretAt < 0 || isWritten ? [] : [{ start: caretAt, end: caretAt, insert: 'x' }];
  const words = [...others, ...writing].flatMap((edit) => wordOf(base, edit) ?? []);
  words.sort((one, other) => one.start - other.start);
  return words.length === 0 ? kept : kept.flatMap((edit) => withoutWords(base, edit, words));
}

/** "fair&nbsp;" became "fair at&nbsp;": the last space reads like the one that was there, and is the one that was typed last. */
function leavingSpace(base: string, own: readonly Edit[], others: readonly Edit[], caretAt: number): Edit[] {
  const at = caretAt - SPACE.length;
  const isTyped = others.some(({ start, end, insert }) => start === at && end === at && /^\s/.test(insert));
  if (!isTyped || !base.startsWith(SPACE, at)) return [...own];
  return own.flatMap((edit) => {
    if (edit.insert || edit.start > at || edit.end < caretAt) return [edit];
    const parts = [
      { ...edit, end: at },
      { ...edit, start: caretAt },
    ];
    return parts.filter(({ start, end }) => start < end);
  });
}

const SPACE = '&nbsp;';

interface Word {
  start: number;
  end: number;
  /** What stood there of it when the other went on. */
  begun: string;
}

/** The word in which the edit goes on, or has changed some letters. Whoever begins one in front of another doesn't mean that. */
function wordOf(base: string, { start, end, insert }: Pick<Edit, 'start' | 'end' | 'insert'>): Word | null {
  const before = startOfWord(base, start);
  const goesOn = before < start && endOfWord(insert, 0) > 0;
  const isInside = startOfWord(insert, insert.length) < insert.length && (goesOn || end > start);
  const last = isInside ? endOfWord(base, end) : end;
  if (!goesOn && last === end) return null;
  const first = goesOn ? before : start;
  return { start: first, end: last, begun: base.slice(first, goesOn ? start : last) };
}

function withoutWords(base: string, edit: Edit, words: readonly Word[]): Edit[] {
  const instead = edit.insert.replace(/<[^<>]*>|&\w+;/g, ' ').match(WORDS);
  // Where nothing stands in their place, the words' author sees to it.
  if (!instead) return [edit];
  const within = words.filter(
    ({ start, end, begun }) => edit.start <= start && end <= edit.end && !instead.includes(begun),
  );
  const parts: Edit[] = [];
  let rest = edit;
  for (const word of within) {
    if (word.start < rest.start) continue;
    const { start, end, insert, at } = rest;
    const before = insert || base.slice(0, start);
    const isBeside = runTogether(before, base.slice(word.start));
    const space = SPACE_AT_END.exec(base.slice(start, word.start))?.[0] ?? '';
    const first = { start, end: word.start - (isBeside ? space.length : 0), insert, at };
    if (isBeside && !space) first.insert += ' ';
    parts.push(first);
    const next = SPACE_AT_START.exec(base.slice(word.end, end))?.[0] ?? '';
    const isLast = runTogether(base.slice(0, word.end), base.slice(end));
    rest = { start: word.end + (isLast ? next.length : 0), end, insert: '', at: at + insert.length };
  }
  return [...parts, rest].filter(({ start, end, insert }) => start < end || insert !== '');
}

const SPACE_AT_START = /^(?:\s|&nbsp;)/;
const SPACE_AT_END = /(?:\s|&nbsp;)$/;
