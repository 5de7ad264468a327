// Two people have changed a plain text apart from each other. Line by line, both changes go into it, and whoever is writing there stays in
// their place.
import { type ChangedRegion, growth, takeRegion } from './changed-regions.ts';
import { computeMinimalEdit, deletesUnseenText, rebaseEdit } from './text-merge.ts';
import { changedPieces, type PieceChange } from './text-pieces.ts';
import { areWordsApart, runTogether } from './words.ts';

/** What both have made of `base`, each line as it stands in `theirs` if it does. Null where they have changed the same words. */
export function mergeLines(base: string, mine: string, theirs: string): string | null {
  if (mine === theirs || theirs === base) return mine;
  if (mine === base) return theirs;
  const lineEnd = LINE_END.exec(theirs)?.[0] ?? LINE_END.exec(mine)?.[0] ?? '\n';
  const [old, their] = [linesOf(base), linesOf(theirs)];
  const my = linesOf(mine).map((line, place) => (place === 0 ? line : lineEnd + withoutEnd(line)));
  const changes = { mine: changedLines(old, my), theirs: changedLines(old, their) };
  const theirChanges = changes.theirs.slice();
  const isGone = (line: number) =>
    theirChanges.some(
      (change) => change.from <= line && line < change.to && !goesOnIn(change, line, old, their),
    );
  const merged: (readonly string[])[] = [];
  let [at, myAt, theirAt] = [0, 0, 0];
  while (changes.mine.length + changes.theirs.length > 0) {
    const region = takeRegion(changes);
    if (region.mine.length > 0 && !isBesideKept(old, region, isGone)) return null;
    const same = region.from - at;
    const length = region.to - region.from;
    merged.push(their.slice(theirAt, theirAt + same));
    [myAt, theirAt] = [myAt + same, theirAt + same];
    const [myEnd, theirEnd] = [myAt + length + growth(region.mine), theirAt + length + growth(region.theirs)];
    const [was, here, there] = [
      old.slice(region.from, region.to),
      my.slice(myAt, myEnd),
      their.slice(theirAt, theirEnd),
    ];
    const lines =
      region.mine.length === 0 ? there : region.theirs.length === 0 ? here : ofBoth(was, here, there);
    if (!lines) return null;
    merged.push(lines);
    [at, myAt, theirAt] = [region.to, myEnd, theirEnd];
  }
  merged.push(their.slice(theirAt));
  return merged
    .flat()
    .map((line, place) => (place === 0 ? withoutEnd(line) : BEGINS_LINE.test(line) ? line : lineEnd + line))
    .join('');
}

/** Where a place in the text `before` is in the text `now`: its line counts, whatever has changed above and below. */
export function placeAfterChange(before: string, now: string, place: number): number {
  const [old, next] = [before, now].map(linesOf) as [string[], string[]];
  const lengthOf = (lines: readonly string[]) => lines.reduce((sum, { length }) => sum + length, 0);
  let [line, start] = [0, 0];
  while (line < old.length - 1 && start + old[line]!.length < place) start += old[line++]!.length;
  const changes = changedLines(old, next);
  const around = changes.find(({ from, to }) => from <= line && line < to);
  const shift = growth(changes.filter(({ to }) => to <= line));
  const { from, to, newFrom, newTo } = around ?? {
    from: line,
    to: line + 1,
    newFrom: line + shift,
    newTo: line + shift + 1,
  };
  const inside = place - lengthOf(old.slice(0, from));
  const begin = lengthOf(next.slice(0, newFrom));
  const edit = computeMinimalEdit(old.slice(from, to).join(''), next.slice(newFrom, newTo).join(''));
  if (!edit || inside <= edit.index) return begin + inside;
  return begin + Math.max(edit.index, inside - edit.deleteCount) + edit.insert.length;
}

const LINE_END = /\r\n?|\n/;
const BEGINS_LINE = /^(?:\r\n?|\n)/;

/** Each but the first begins with what ends the line before it: an empty first or last line is one, too. */
function linesOf(text: string): string[] {
  const lines = text.split(/(?=\r)|(?<!\r)(?=\n)/);
  return BEGINS_LINE.test(text) ? ['', ...lines] : lines;
}

function withoutEnd(line: string): string {
  return line.replace(BEGINS_LINE, '');
}

function changedLines(old: readonly string[], now: readonly string[]): PieceChange[] {
  return changedPieces(old.map(withoutEnd), now.map(withoutEnd));
}

/** What is new in an empty place has one of the lines around it still there. Else the text may be another one, which only has the name of the first. */
function isBesideKept(
  old: readonly string[],
  { from, to }: ChangedRegion,
  isGone: (line: number) => boolean,
): boolean {
  const hasWords = (line: string) => /\S/.test(line);
  if (old.slice(from, to).some(hasWords)) return true;
  const around = [
    old.slice(0, from).findLastIndex(hasWords),
    old.findIndex((line, at) => at >= to && hasWords(line)),
  ].filter((line) => line >= 0);
  return around.length === 0 || !around.every(isGone);
}

/** Somebody has only written in the line: most of it is still in its place, counted from above or from below. */
function goesOnIn(
  { from, to, newFrom, newTo }: PieceChange,
  line: number,
  old: readonly string[],
  now: readonly string[],
): boolean {
  const words = old[line]!.trim();
  return [newFrom + line - from, newTo + line - to].some((place) => {
    if (place < newFrom || place >= newTo) return false;
    const edit = computeMinimalEdit(words, now[place]!.trim());
    return !edit || 2 * edit.deleteCount < words.length;
  });
}

/** What both have written in an empty place stands there, line below line. */
function ofBoth(old: readonly string[], mine: readonly string[], theirs: readonly string[]): string[] | null {
  const [was, here, there] = [old, mine, theirs].map((lines) => lines.join('')) as [string, string, string];
  if (withoutEnd(here) === withoutEnd(there)) return [...theirs];
  const isEmpty = (text: string) => !/\S/.test(text);
  if (isEmpty(was)) return [...theirs.slice(0, theirs.findLastIndex((line) => !isEmpty(line)) + 1), ...mine];
  const edit = computeMinimalEdit(was, here);
  const place = edit && rebaseEdit(was, there, edit);
  if (!place || deletesUnseenText(was, there, edit, place)) return null;
  const [before, behind] = [there.slice(0, place.index), there.slice(place.index + place.deleteCount)];
  const { index, deleteCount, insert } = edit;
  const [head, gone, tail] = [
    was.slice(0, index),
    was.slice(index, index + deleteCount),
    was.slice(index + deleteCount),
  ];
  // Somebody has taken away an empty line in which the other has written.
  if (!insert && !gone.trim() && runTogether(before, behind) && !runTogether(head, tail)) return [...theirs];
  const meets = [
    before.at(-1) !== was[index - 1] && runTogether(before, insert),
    behind[0] !== was[index + deleteCount] && runTogether(insert, behind),
  ];
  // Both have gone on in one word.
  if (meets.includes(true) && !areWordsApart(was.slice(0, index), insert)) return null;
  const both = before + (meets[0] ? ' ' : '') + insert + (meets[1] ? ' ' : '') + behind;
  // Nothing ends a line before the first one.
  return BEGINS_LINE.test(old[0]!) ? [both] : linesOf(both);
}
