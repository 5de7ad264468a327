// A change of page text as the splices in which it is shared. Two people's splices are put together letter by letter,
// so each holds what its author did and no more, and never a part of a tag: half a new tag beside half a deleted one
// would break the page.
import { type AttributeSpan, attributeSpans, VOID_ELEMENTS } from '../page/markup-tags.ts';
import { ID_IN_TAG, isInTag } from '../page/mend-blocks.ts';
import { idsIn, marksPage, newIdsOf, withOnlyIds } from './id-splices.ts';
import { asOtherWords } from './other-words.ts';
import { computeMinimalEdit, type TextSplice } from './text-merge.ts';
import { changedPieces } from './text-pieces.ts';
import type { IsWriting } from './words.ts';

/** Further back than this, no tag begins that a change could have started in. */
const LONGEST_TAG = 1000;

/** To be made in this order. */
export function splicesBetween(prev: string, next: string, isWriting?: IsWriting): TextSplice[] {
  if (!marksPage(prev, next)) return changesBetween(prev, next, isWriting);
  const known = idsIn(prev);
  return [...changesBetween(prev, withOnlyIds(known, next), isWriting), ...newIdsOf(next, known)];
}

/** From the end of the text to its start, so that each still finds its place after those before it. */
function changesBetween(prev: string, next: string, isWriting?: IsWriting): TextSplice[] {
  const edit = computeMinimalEdit(prev, next);
  if (!edit) return [];
  const removed = prev.slice(edit.index, edit.index + edit.deleteCount);
  const isOneWay = !removed || !edit.insert;
  const whole = isOneWay ? betweenPieces(prev, edit, removed || edit.insert) : edit;
  const splices = isOneWay && !isInTag(prev, whole.index) ? [whole] : pieceByPiece(prev, next, edit);
  const words = splices.flatMap((one, at) => {
    const { index = 0, deleteCount = 0 } = splices[at + 1] ?? {};
    // Where paragraphs were joined, two words may have met.
    const isInLine = !/[<>]/.test(one.insert + prev.slice(one.index, one.index + one.deleteCount));
    if (!isInLine || isInTag(prev, one.index)) return [one];
    const other = asOtherWords(prev, one, index + deleteCount, splices[at - 1]?.index, isWriting);
    if (!other.insert || !ONE_WORD.test(prev.slice(other.index, other.index + other.deleteCount)))
      return [other];
    // Behind the first letter that goes: what others are writing in front of the word stays there.
    const first = prev.codePointAt(other.index)! > 0xffff ? 2 : 1;
    return [
      { ...other, index: other.index + first, deleteCount: other.deleteCount - first },
      { index: other.index, deleteCount: first, insert: '' },
    ];
  });
  const apart = words.flatMap((splice, at) => cellApart(prev, splice, words[at - 1]?.index ?? prev.length));
  return apart.flatMap((splice, at) => wholeRow(prev, splice, apart[at - 1]?.index ?? prev.length));
}

/**
 * A word has come into a row, and another row below it: what is new there can be read as "<td></td></tr><tr><td>b</td>". Others may be
 * writing in these cells, so the whole row is meant. Cells that are new, too, belong at the end of the row before. `end` is where the next
 * splice begins.
 */
function wholeRow(prev: string, splice: TextSplice, end: number): TextSplice[] {
  const { index, deleteCount, insert } = splice;
  const changed = insert || prev.slice(index, index + deleteCount);
  const length = changed.indexOf(ROW_END) + ROW_END.length;
  const first = changed.slice(0, length);
  const isCut = first.endsWith(ROW_END) && !first.includes('<tr') && /^\s*<tr\b/.test(changed.slice(length));
  const from = index + deleteCount;
  const rowEnd = isCut && !(insert && deleteCount) ? prev.indexOf(ROW_END, from) : -1;
  const rest = prev.slice(from, rowEnd + ROW_END.length);
  if (rowEnd < 0 || from + rest.length > end || !first.endsWith(rest)) return [splice];
  const cells = first.slice(0, first.length - rest.length);
  if (cells && !/^<t[dh]\b/.test(cells)) return [splice];
  const row = insert
    ? { index: index + rest.length, deleteCount: 0, insert: insert.slice(length) + rest }
    : { index: index + length, deleteCount: deleteCount - cells.length, insert: '' };
  if (!cells) return [row];
  let at = index;
  while (insert && prev.startsWith(cells, at) && at < rowEnd) at += cells.length;
  return [row, { index: at, deleteCount: insert ? 0 : cells.length, insert: insert && cells }];
}

const ROW_END = '</tr>';

/**
 * "<p>a</p><p>b</p>" became "<p>a</p><p>x</p><p>b</p>": what is new can be read as "x</p><p>" and as "<p>x</p>", and
 * "to be" in front of "tea" as "to be t" and as "o be t". Whole elements and words are meant, where there are any.
 */
function betweenPieces(prev: string, edit: TextSplice, changed: string): TextSplice {
  const { index, deleteCount, insert } = edit;
  let best: TextSplice | null = null;
  /** Cells, the end of their row and the beginning of another: whole rows are better, if there are any. */
  let acrossRows: TextSplice | null = null;
  /** Somebody has begun a word right before another one. */
  let beginning: TextSplice | null = null;
  let anywhere: TextSplice | null = null;
  for (let back = 0; back <= Math.min(changed.length, LONGEST_TAG); back++) {
    const at = index - back;
    // An "a" in front of "and", and not a second one in it. A word that is only "a" may go on with another.
    if (back === changed.length && !isOneWord(prev[at + deleteCount], prev[at + deleteCount + back])) break;
    const turned = changed.slice(changed.length - back) + changed.slice(0, changed.length - back);
    const isApart = !isOneWord(prev[at - 1], turned[0]) && !isOneWord(turned.at(-1), prev[at + deleteCount]);
    const isInside = isInTag(prev, at) || isInReference(prev, at);
    if (!isInside) anywhere ??= { index: at, deleteCount, insert: insert && turned };
    if (!isOneWord(prev[at - 1], turned[0]) && !isInside) {
      beginning ??= { index: at, deleteCount, insert: insert && turned };
    }
    if (isApart && !isInside) {
      best ??= { index: at, deleteCount, insert: insert && turned };
      if (!/^[^<]*<\//.test(turned)) {
        const whole = { index: at, deleteCount, insert: insert && turned };
        if (!/^<t[dh]\b/i.test(turned) || !/<tr\b[^<>]*>\s*$/i.test(turned)) return whole;
        acrossRows ??= whole;
      }
    }
    if (prev[at - 1] !== changed.at(-back - 1)) break;
  }
  return acrossRows ?? best ?? beginning ?? anywhere ?? edit;
}

/**
 * "a</td>" became "ab</td><td>c</td>": what is new reads as "b</td><td>c", with the end of another cell in it. But the first
 * cell stays what it is, with another word, and new ones come behind it. So does an empty one that gets another beside it: whoever is
 * writing there goes on in it. `end` is where the next splice begins.
 */
function cellApart(prev: string, splice: TextSplice, end: number): TextSplice[] {
  const { index, deleteCount, insert } = splice;
  const changed = insert || prev.slice(index, index + deleteCount);
  const [rest = '', words = '', ends = ''] = /^(<br>|[^<]*)((?:<\/t[dh]>)(?:\s*<\/tr>)?)/.exec(changed) ?? [];
  const isOneWay = !insert || !deleteCount;
  const from = index + deleteCount;
  if (words && isOneWay && from + rest.length <= end && prev.startsWith(rest, from))
    return [{ index: index + rest.length, deleteCount, insert: insert && insert.slice(rest.length) + rest }];
  if (!ends || !isOneWay || !prev.startsWith(ends, index + deleteCount)) return [splice];
  const cells = changed.slice(words.length + ends.length) + ends;
  const parts = insert
    ? [
        { index: index + ends.length, deleteCount: 0, insert: cells },
        { index, deleteCount: 0, insert: words },
      ]
    : [
        { index: index + words.length + ends.length, deleteCount: cells.length, insert: '' },
        { index, deleteCount: words.length, insert: '' },
      ];
  return words ? parts : [parts[0]!];
}

/** Only the tags and words that differ are changed, each tag as a whole. */
function pieceByPiece(prev: string, next: string, { index, deleteCount }: TextSplice): TextSplice[] {
  const isCut = isInReference(prev, index) || isInReference(next, index);
  const start = isInTag(prev, index)
    ? prev.lastIndexOf('<', index - 1)
    : isCut
      ? prev.lastIndexOf('&', index - 1)
      : index - lettersOfKeptWord(prev, next, { index, deleteCount });
  const end = index + deleteCount;
  const nextEnd = end + next.length - prev.length;
  const tail =
    isInTag(prev, end) || isInTag(next, nextEnd) ? prev.indexOf('>', end) + 1 - end : restOfWord(prev, end);
  const [before, after] = [prev.slice(start, end + tail), next.slice(start, nextEnd + tail)];
  if (isOnlyArranged(before, after)) return arranged(before, after, start);
  const [old, now] = [piecesOf(before), piecesOf(after)];
  const cut = cutWhereJoined(now, old);
  const rests = new Set(cut).difference(new Set(now));
  const oldCut = cutWhereJoined(old, cut, rests);
  return piecesChanged(oldCut, cutWhereJoined(cut, oldCut), start);
}

/**
 * "cle" and "base" became "clebase", because what stood between them is gone: each is the same word as before, and whoever is writing
 * in one of them goes on there.
 */
function cutWhereJoined(pieces: string[], others: string[], rests: ReadonlySet<string> = new Set()): string[] {
  const known = new Set(others);
  const cut = (word: string, most: number): string[] | null => {
    if (known.has(word)) return [word];
    for (let at = 1; most > 1 && at < word.length; at++) {
      const rest = known.has(word.slice(0, at)) ? cut(word.slice(at), most - 1) : null;
      if (rest) return [word.slice(0, at), ...rest];
    }
    return null;
  };
  const isWord = (piece: string) => piece.length < LONGEST_WORD && !/^[<&\s]/.test(piece);
  const own = new Set(pieces);
  // One letter says too little, unless it is all that is left beside a word that was found.
  const isJoined = (part: string) => (part.length > 1 || rests.has(part)) && known.has(part) && !own.has(part);
  /** Of a word that was being written only the beginning is left, in front of the other one, or it had run together with a third. */
  const cutOff = (word: string): string[] | null => {
    const places = Array.from({ length: word.length - 1 }, (_, at) => at + 1);
    const place =
      places.find((at) => isJoined(word.slice(at))) ?? places.findLast((at) => isJoined(word.slice(0, at)));
    return place ? [word.slice(0, place), word.slice(place)] : null;
  };
  return pieces.flatMap(
    (piece) => (isWord(piece) && !known.has(piece) && (cut(piece, MOST_JOINED) ?? cutOff(piece))) || [piece],
  );
}

const LONGEST_WORD = 100;
const MOST_JOINED = 3;

/** `at` is where the old pieces begin. */
function piecesChanged(old: string[], now: string[], start: number): TextSplice[] {
  const splices: TextSplice[] = [];
  let at = start;
  let passed = 0;
  for (const { from, to, newFrom, newTo } of changedPieces(toldApart(old), toldApart(now))) {
    for (; passed < from; passed++) at += old[passed]!.length;
    for (const [before, after] of tagsApart(old.slice(from, to), now.slice(newFrom, newTo))) {
      if (before.startsWith('<') && after.startsWith('<')) {
        if (before !== after) splices.unshift(...otherTag(at, before, after));
      } else if (/</.test(before + after) && isOnlyArranged(before, after)) {
        splices.unshift(...arranged(before, after, at));
      } else {
        const edit = wholeTags(before, after, wholeReferences(before, after, editOfWords(before, after)));
        if (edit)
          splices.unshift(...aroundKeptWords(before, edit).map((one) => ({ ...one, index: at + one.index })));
      }
      at += before.length;
    }
    passed = to;
  }
  return splices;
}

/**
 * "x ab" became "ab</p><p>": the "ab" is the same, and whoever is writing in that word goes on in it. Answers the splices from
 * the end to the start.
 */
function aroundKeptWords(before: string, edit: TextSplice): TextSplice[] {
  const { index, deleteCount, insert } = edit;
  const end = index + deleteCount;
  const removed = before.slice(index, end);
  if (!/[<>]/.test(removed + insert)) return [edit];
  const [first = ''] = /^[^<>&]*/.exec(insert) ?? [];
  for (let length = Math.min(first.length, removed.length); length > 1; length--) {
    if (!removed.endsWith(insert.slice(0, length))) continue;
    return [
      { index: end, deleteCount: 0, insert: insert.slice(length) },
      { index, deleteCount: deleteCount - length, insert: '' },
    ];
  }
  const [last = ''] = /[^<>;]*$/.exec(insert) ?? [];
  for (let length = Math.min(last.length, removed.length); length > 1; length--) {
    if (!removed.startsWith(insert.slice(-length))) continue;
    return [
      { index: index + length, deleteCount: deleteCount - length, insert: '' },
      { index, deleteCount: 0, insert: insert.slice(0, -length) },
    ];
  }
  return [edit];
}

/** Paragraphs were joined or split, or words made bold: every letter stays. */
function isOnlyArranged(before: string, after: string): boolean {
  const [one, other] = [before, after].map((text) => text.replace(/<[^>]*>|&nbsp;|\s/g, ''));
  return one !== '' && one === other;
}

/** Only what stands between the letters is changed: two people may do the same at once. */
function arranged(before: string, after: string, start: number): TextSplice[] {
  const changes: TextSplice[][] = [];
  let [at, newAt] = [0, 0];
  for (;;) {
    const [gap, next] = [matchAt(GAP, before, at), matchAt(GAP, after, newAt)];
    if (gap !== next) changes.push(piecesChanged(piecesOf(gap), piecesOf(next), start + at));
    at += gap.length;
    newAt += next.length;
    if (at >= before.length) return changes.reverse().flat();
    // The letters are the same on both sides, up to the next gap on either.
    const same = Math.min(matchAt(LETTERS, before, at).length, matchAt(LETTERS, after, newAt).length) || 1;
    at += same;
    newAt += same;
  }
}

/** Tags and space between two letters. */
const GAP = /(?:<[^>]*>?|\s|&nbsp;)*/y;
const LETTERS = /&#?\w+;|&|[^<\s&]+/y;

function matchAt(pattern: RegExp, text: string, at: number): string {
  pattern.lastIndex = at;
  return pattern.exec(text)?.[0] ?? '';
}

function editOfWords(before: string, after: string): TextSplice | null {
  const edit = computeMinimalEdit(before, after);
  const isOneWay = edit && (!edit.deleteCount || !edit.insert);
  if (!isOneWay) return edit;
  const changed = edit.insert || before.slice(edit.index, edit.index + edit.deleteCount);
  return betweenPieces(before, edit, changed);
}

/** "&nbsp;" is one character, and half of it would be read as letters. */
export function isInReference(text: string, at: number): boolean {
  return /&#?\w*$/.test(text.slice(Math.max(0, at - LONGEST_REFERENCE), at)) && /^#?\w*;/.test(text.slice(at));
}

function wholeReferences(before: string, after: string, edit: TextSplice | null): TextSplice | null {
  if (!edit) return null;
  let start = edit.index;
  let tail = before.length - start - edit.deleteCount;
  while (isInReference(before, start) || isInReference(after, start)) start--;
  while (isInReference(before, before.length - tail) || isInReference(after, after.length - tail)) tail--;
  return {
    index: start,
    deleteCount: before.length - tail - start,
    insert: after.slice(start, after.length - tail),
  };
}

const LONGEST_REFERENCE = 12;

function wholeTags(before: string, after: string, edit: TextSplice | null): TextSplice | null {
  if (!edit) return null;
  const { index, deleteCount, insert } = edit;
  const isCut =
    isInTag(before, index) ||
    isInTag(after, index) ||
    isInTag(before, index + deleteCount) ||
    isInTag(after, index + insert.length);
  return isCut ? { index: 0, deleteCount: before.length, insert: after } : edit;
}

/**
 * "ben is at base" became "base": both begin with the same letter, but it is the whole word that stays. What others write between
 * those that go would land in it. Answers how many of its letters stand before the change.
 */
function lettersOfKeptWord(
  prev: string,
  next: string,
  { index, deleteCount }: Omit<TextSplice, 'insert'>,
): number {
  const { length } = /[^<>\s&;]*$/.exec(prev.slice(Math.max(0, index - LONGEST_WORD), index))![0];
  if (length === 0) return 0;
  const end = index + deleteCount;
  const sides = [prev.slice(index - length, end), next.slice(index - length, end + next.length - prev.length)];
  const [old, now] = [prev, next].map((text, side) => {
    const at = index - length + sides[side]!.length;
    return piecesOf(sides[side]! + text.slice(at, at + restOfWord(text, at)));
  }) as [string[], string[]];
  return old.indexOf(now[0]!) > 0 || now.indexOf(old[0]!) > 0 ? length : 0;
}

/**
 * "sails" became "sails, s": both end in the same letter, but it is not the same one. Taken for it, what others write
 * behind "sails" would land in the middle of the new word.
 */
function restOfWord(text: string, at: number): number {
  return text.slice(at).search(/[<\s]|$/);
}

/**
 * The new tag is put inside the old one, which then goes: so it stays behind all that others put before the old one, and
 * in front of what they put after it.
 */
function otherTag(at: number, before: string, after: string): TextSplice[] {
  const attributes = otherAttributes(at, before, after);
  if (attributes) return attributes;
  return [
    { index: at + 1, deleteCount: before.length - 1, insert: after },
    { index: at, deleteCount: 1, insert: '' },
  ];
}

/**
 * Two windows can give an element the same at the same moment: an id, a mark that every page gets. Two new tags would be two
 * elements then, with all of the page in them; an attribute that stands there twice does no harm. Null for another element,
 * and for paragraphs, which often become another one.
 */
function otherAttributes(at: number, before: string, after: string): TextSplice[] | null {
  const [was, now] = [before, after].map((tag) => {
    const name = /^<[a-z][^\s/>]*/i.exec(tag)?.[0] ?? '';
    const spans = attributeSpans(tag, name.length);
    const end = tag.slice(spans.at(-1)?.end ?? name.length);
    return { name, spans, end, texts: spans.map((span) => tag.slice(span.start, span.end)) };
  }) as [TagParts, TagParts];
  const isOnlyId = after.replace(ID_IN_TAG, '') === before;
  if (!was.name || was.name !== now.name || was.end !== now.end) return null;
  if (/^<(?:p|h[1-6])$/i.test(was.name) && !isOnlyId) return null;
  return changedPieces(was.texts, now.texts)
    .map(({ from, to, newFrom, newTo }) => ({
      index: at + (was.spans[from]?.start ?? before.length - was.end.length),
      deleteCount: was.texts.slice(from, to).join('').length,
      insert: now.texts.slice(newFrom, newTo).join(''),
    }))
    .reverse();
}

interface TagParts {
  name: string;
  spans: AttributeSpan[];
  texts: string[];
  /** What follows the last attribute. */
  end: string;
}

/** The pieces as they are compared: an end tag goes with the start of its element. */
function toldApart(pieces: string[]): string[] {
  const open: string[] = [];
  return pieces.map((piece) => {
    if (piece.startsWith('</')) return piece + (open.pop() ?? '');
    const name = /^<([a-z][^\s/>]*)/i.exec(piece)?.[1];
    if (name && !VOID_ELEMENTS.has(name.toLowerCase())) open.push(piece);
    return piece;
  });
}

/** Pairs of old and new text. The tags at both ends stand for themselves. */
function tagsApart(old: string[], now: string[]): [string, string][] {
  const areTags = (at: number) => old.at(at)?.startsWith('<') && now.at(at)?.startsWith('<');
  const first: [string, string][] = [];
  const last: [string, string][] = [];
  while (areTags(0)) first.push([old.shift()!, now.shift()!]);
  while (areTags(-1)) last.unshift([old.pop()!, now.pop()!]);
  return [...first, [old.join(''), now.join('')], ...last];
}

function isOneWord(before = ' ', after = ' '): boolean {
  return /^[\p{L}\p{M}\p{N}]{2}$/u.test(before + after);
}

function piecesOf(text: string): string[] {
  return text.match(/<[^>]*>?|\s+|&#?\w+;|[^<\s&]+|&/g) ?? [];
}

const ONE_WORD = /^[\p{L}\p{M}\p{N}]{2,}$/u;
