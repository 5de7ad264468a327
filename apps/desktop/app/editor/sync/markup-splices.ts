// A change of page text as the splices in which it is shared. Two people's splices are put together letter by letter,
// so each holds what its author did and no more, and never a part of a tag: half a new tag beside half a deleted one
// would break the page.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { changedPieces } from '../../shell/open-page/changes/text-pieces.ts';

/** From the end of the text to its start, so that each still finds its place after those before it. */
export function splicesBetween(prev: string, next: string): TextSplice[] {
  const edit = computeMinimalEdit(prev, next);
  if (!edit) return [];
  const removed = prev.slice(edit.index, edit.index + edit.deleteCount);
  const beginsInTag = isInTag(prev, edit.index);
  if (!beginsInTag && (!removed || !edit.insert || !/[<>]/.test(removed + edit.insert))) return [edit];
  return ((!removed || !edit.insert) && withWholeTags(prev, edit, removed)) || pieceByPiece(prev, next, edit);
}

/**
 * "<p>a</p><p>b</p>" became "<p>a</p><p>x</p><p>b</p>": what is new can be read as "x</p><p>" and as "<p>x</p>".
 * Null when there is no second way: something inside the tag has changed.
 */
function withWholeTags(prev: string, { index, deleteCount, insert }: TextSplice, removed: string) {
  const changed = removed || insert;
  const tag = changed.lastIndexOf('<');
  if (tag < 0 || !prev.endsWith(changed.slice(tag), index)) return null;
  const turned = insert && insert.slice(tag) + insert.slice(0, tag);
  return [{ index: index - (changed.length - tag), deleteCount, insert: turned }];
}

/** Only the tags and words that differ are changed, each tag as a whole. */
function pieceByPiece(prev: string, next: string, { index, deleteCount }: TextSplice): TextSplice[] {
  const start = isInTag(prev, index) ? prev.lastIndexOf('<', index - 1) : index;
  const end = index + deleteCount;
  const nextEnd = end + next.length - prev.length;
  const tail = isInTag(prev, end) || isInTag(next, nextEnd) ? prev.indexOf('>', end) + 1 - end : 0;
  const old = piecesOf(prev.slice(start, end + tail));
  const now = piecesOf(next.slice(start, nextEnd + tail));

  const splices: TextSplice[] = [];
  let at = start;
  const turn = (before: string, after: string) => {
    // An id can be added to a tag without touching the rest of it.
    const isOneTag = /^<|^$/.test(before + after) && withoutId(before) !== withoutId(after);
    const edit = isOneTag
      ? { index: 0, deleteCount: before.length, insert: after }
      : computeMinimalEdit(before, after);
    if (edit) splices.unshift({ ...edit, index: at + edit.index });
    at += before.length;
  };
  let passed = 0;
  let newPassed = 0;
  const theEnd = { from: old.length, to: old.length, newFrom: now.length, newTo: now.length };
  for (const { from, to, newFrom, newTo } of [
    ...changedPieces(old.map(withoutId), now.map(withoutId)),
    theEnd,
  ]) {
    while (passed < from) turn(old[passed++]!, now[newPassed++]!);
    for (const [before, after] of tagsApart(old.slice(from, to), now.slice(newFrom, newTo)))
      turn(before, after);
    passed = to;
    newPassed = newTo;
  }
  return splices;
}

/** An element gets its id when it is first changed: it is the same element. */
function withoutId(piece: string): string {
  return piece.startsWith('<') ? piece.replace(ID, '') : piece;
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

const ID = new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*"`);

function isInTag(text: string, at: number): boolean {
  return at > 0 && text.lastIndexOf('<', at - 1) > text.lastIndexOf('>', at - 1);
}

function piecesOf(text: string): string[] {
  return text.match(/<[^>]*>?|\s+|[^<\s]+/g) ?? [];
}
