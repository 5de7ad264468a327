// Two people move the same tab, slide or paragraph at once: it then stands in the shared text twice, and of what a third is
// writing there one of the two lacks some letters. Everybody keeps the first, and whoever wrote such a letter puts it in.
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { smallestEdit } from '#shared/text/smallest-edit.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

/** Asks about a letter, by its place in the text, and by its place in the element with that id. */
type IsOwn = (at: number, id: string, place: number) => boolean;

/**
 * The splices that make one of them, from the end of the text to its start. Twins that say different things stay, and so does what
 * hasn't left its place: somebody has written one like it, and has copied its id along.
 */
export function joinMovedTwice(text: string, hasLeft: (id: string) => boolean, isOwn: IsOwn): TextSplice[] {
  const known = new Map<string, number>();
  const splices: TextSplice[] = [];
  let joined = 0;
  for (const { 1: id, index } of text.matchAll(ID_IN_TAG)) {
    if (index < joined || !hasLeft(id!)) continue;
    const start = text.lastIndexOf('<', index);
    const first = known.get(id!);
    if (first === undefined) {
      known.set(id!, start);
      continue;
    }
    const [one, other] = [elementAt(text, first), elementAt(text, start)];
    if (!one || !other || first + one.length > start) continue;
    const missing = lettersMissing(runsIn(one, first), runsIn(other, start), isOwn);
    if (!missing) continue;
    joined = start + other.length;
    splices.push({ index: start, deleteCount: other.length, insert: '' }, ...missing);
  }
  return splices.sort((one, other) => other.index - one.index);
}

/** Words between two tags. */
interface Run {
  tag: string;
  at: number;
  words: string;
  /** The element with an id that holds them, and where it begins to. */
  id: string;
  inner: number;
}

/** What is to be put into the first copy; null when the second is none. */
function lettersMissing(ones: readonly Run[], others: readonly Run[], isOwn: IsOwn): TextSplice[] | null {
  if (ones.length !== others.length || ones.some(({ tag }, at) => tag !== others[at]!.tag)) return null;
  const splices: TextSplice[] = [];
  let [same, all] = [0, 0];
  for (const [run, { at, words }] of ones.entries()) {
    const other = others[run]!;
    const edit = smallestEdit(other.words, words) ?? { index: 0, deleteCount: 0, insert: '' };
    same += words.length - edit.insert.length;
    all += Math.max(words.length, other.words.length);
    const own = other.words
      .slice(edit.index, edit.index + edit.deleteCount)
      .split('')
      .filter((_, place) => {
        const letter = other.at + edit.index + place;
        return isOwn(letter, other.id, letter - other.inner);
      })
      .join('');
    if (own && !edit.insert.includes(own)) {
      splices.push({ index: at + edit.index + edit.insert.length, deleteCount: 0, insert: own });
    }
  }
  return same * 2 < all ? null : splices;
}

function runsIn(markup: string, start: number): Run[] {
  let [id, inner] = ['', start];
  return Array.from(markup.matchAll(/(<[^<>]*>)([^<]*)/g), ({ 1: tag, 2: words, index }) => {
    const at = start + index + tag!.length;
    const [, own] = ID.exec(tag!) ?? [];
    if (own) [id, inner] = [own, at];
    return { tag: tag!, at, words: words!, id, inner };
  });
}

const ID = new RegExp(ID_IN_TAG.source);
