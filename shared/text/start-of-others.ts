// Somebody has changed a text of which we have written several versions: which of these did they have before them?
import { computeMinimalEdit, isOnlyAddedTo } from './text-merge.ts';
import { changedPieces } from './text-pieces.ts';

/**
 * The one that they changed least when they made `theirs` of it. What stands between two of their changes doesn't count as changed: it may be where
 * ours differ.
 */
export function nearestText(ours: readonly string[], theirs: string): string {
  const distanceTo = (text: string) => {
    const edit = computeMinimalEdit(text, theirs);
    if (!edit) return 0;
    // Whole words: others who write "Ada" where we have written "Anna" haven't changed two of our letters.
    let start = edit.index;
    while (isInWord(text[start - 1])) start--;
    let end = edit.index + edit.deleteCount;
    while (isInWord(text[end])) end++;
    const old = wordsIn(text.slice(start, end));
    const now = wordsIn(theirs.slice(start, theirs.length - (text.length - end)));
    return changedPieces(old, now).reduce((sum, { from, to, newFrom, newTo }) => {
      const [was, is] = [old.slice(from, to).join(''), now.slice(newFrom, newTo).join('')];
      // Who puts a full stop behind our word, or goes on in it, has seen it.
      const isOneWay = isOnlyAddedTo(was, is) || isOnlyAddedTo(is, was);
      return sum + (isOneWay ? Math.abs(is.length - was.length) : was.length + is.length);
    }, 0);
  };
  const texts = [...new Set(ours)];
  // Comparing long pages takes its time.
  const distances = texts.length > 1 ? texts.map(distanceTo) : [0];
  return texts[distances.indexOf(Math.min(...distances))]!;
}

/**
 * The same among texts that may never have reached them. Such a one is none where they have changed the same words: they would seem to
 * have changed ours. Nor is it where they have hardly a word that is new in it: they would seem to have taken all of these away. `sure` has
 * reached them, and `merge` answers null where two texts that were made of one can't be joined.
 */
export function startOfOthers(
  ours: readonly string[],
  sure: string | undefined,
  theirs: string,
  merge: (base: string, ours: string, theirs: string) => string | null,
): string {
  const mayBeThere = (text: string) =>
    text === sure || (hasMostNews(sure!, text, theirs) && merge(sure!, text, theirs) !== null);
  return nearestText(sure === undefined ? ours : ours.filter(mayBeThere), theirs);
}

/** Whether half of the words that `text` has, and `before` hasn't, are also in `theirs`. */
function hasMostNews(before: string, text: string, theirs: string): boolean {
  const [known, now] = [before, text].map((one) => new Set(withoutTags(one).match(/[\p{L}\p{M}\p{N}]+/gu)));
  const news = [...now!.difference(known!)];
  const there = withoutTags(theirs);
  return news.filter((word) => there.includes(word)).length * 2 >= news.length;
}

function withoutTags(text: string): string {
  return text.replace(/<[^<>]*>/g, ' ');
}

/** Where people write without spaces, each letter counts. What stands around new words is as it was. */
function wordsIn(text: string): string[] {
  return text.match(/<[^<>]*>?|\s+|[^\s<>\x80-\uffff]+|./gs) ?? [];
}

function isInWord(char: string | undefined): boolean {
  return char !== undefined && /[^\s<>\x80-\uffff]/.test(char);
}
