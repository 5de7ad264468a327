// Two people move the same tab, slide or paragraph at once: it then stands in the shared text twice, and of what a third is
// writing there one of the two lacks some letters. Everybody keeps the first, and whoever wrote such a letter puts it in.
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';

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
    const copies = [runsIn(one, first), runsIn(other, start)] as const;
    const missing = lettersMissing(...copies, isOwn) ?? wordsMissing(...copies, isOwn);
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
    const isOwnAt = (place: number) => isOwn(other.at + place, other.id, other.at + place - other.inner);
    const smallest = computeMinimalEdit(other.words, words) ?? { index: 0, deleteCount: 0, insert: '' };
    const edit = whereOwn(other.words, smallest, isOwnAt);
    const isWithin = !edit.deleteCount;
    same += isWithin ? other.words.length : words.length - edit.insert.length;
    all += isWithin ? other.words.length : Math.max(words.length, other.words.length);
    const own = ownLetters(other.words, edit, isOwnAt);
    if (own && !edit.insert.includes(own)) {
      splices.push({ index: at + edit.index + edit.insert.length, deleteCount: 0, insert: own });
    }
  }
  return same * 2 < all ? null : splices;
}

/** The same where one of them has joined or parted lines, and the other had not heard of that: they have other tags, and the same words. */
function wordsMissing(ones: readonly Run[], others: readonly Run[], isOwn: IsOwn): TextSplice[] | null {
  const [said, heard] = [lettersIn(ones), lettersIn(others)];
  const splices: TextSplice[] = [];
  let [all, missing] = [0, 0];
  /** What both have of the words up to here, and where that ends in the first one. */
  let before = '';
  let end = 0;
  let toRead = MOST_READ;
  for (const { at, words, id, inner } of others) {
    for (const { 0: word, index } of withoutMarks(words).matchAll(/\S+/g)) {
      const isMine = () =>
        Array.from(word, (_, place) => at + index + place).every((place) => isOwn(place, id, place - inner));
      all += word.length;
      if (said.startsWith(word, end)) {
        end += word.length;
        before += word;
        continue;
      }
      toRead -= said.length;
      if (toRead < 0) return null;
      // A short word may stand elsewhere, too.
      const known = before.slice(-LEAST_KNOWN) + word;
      const found = Math.max(said.indexOf(known, end), said.indexOf(known));
      const isThere =
        found >= 0 ||
        (said.includes(word) && (said.split(word).length >= heard.split(word).length || !isMine()));
      if (isThere) {
        if (found >= 0) end = found + known.length;
        before += word;
        continue;
      }
      missing += word.length;
      if (!isMine()) continue;
      const place = placeBehind(ones, said, before);
      if (place === null) return null;
      const last = splices.at(-1);
      if (last?.index === place) last.insert += ` ${word}`;
      else splices.push({ index: place, deleteCount: 0, insert: ` ${word}` });
    }
  }
  return missing * 2 < all ? splices : null;
}

/** Where the letters end in the runs that say this; null when that may be in several places. */
function placeBehind(runs: readonly Run[], said: string, before: string): number | null {
  const known = Array.from({ length: MOST_KNOWN - LEAST_KNOWN + 1 }, (_, at) => before.slice(at - MOST_KNOWN));
  const letters = known.find((end) => end && said.includes(end));
  if (!letters || said.indexOf(letters) !== said.lastIndexOf(letters)) return null;
  let left = said.indexOf(letters) + letters.length;
  for (const { at, words } of runs) {
    for (const { index } of withoutMarks(words).matchAll(/\S/g)) if (--left === 0) return at + index + 1;
  }
  return null;
}

/** Two books that differ in every line are two books: to look for each of their words would take minutes. */
const MOST_READ = 2e8;
const LEAST_KNOWN = 3;
const MOST_KNOWN = 30;

function lettersIn(runs: readonly Run[]): string {
  return runs.map(({ words }) => withoutMarks(words).replace(/\s/g, '')).join('');
}

function withoutMarks(words: string): string {
  return words.replaceAll('&nbsp;', '      ');
}

/** "ben base" has more than "base": "ben " or "en b". Whoever has written it knows. */
function whereOwn(words: string, edit: TextSplice, isOwnAt: (place: number) => boolean): TextSplice {
  const { index, deleteCount, insert } = edit;
  if (!deleteCount) return edit;
  if (insert) return withWholeWords(words, edit);
  let [first, last] = [index, index];
  while (first > 0 && words[first - 1] === words[first + deleteCount - 1]) first--;
  while (words[last + deleteCount] !== undefined && words[last] === words[last + deleteCount]) last++;
  let best = edit;
  for (let at = first; at <= last; at++) {
    const other = { ...edit, index: at };
    if (ownLetters(words, other, isOwnAt).length > ownLetters(words, best, isOwnAt).length) best = other;
  }
  return best;
}

/** Both have a word there that the other one lacks. They can begin or end alike. */
function withWholeWords(words: string, { index, deleteCount, insert }: TextSplice): TextSplice {
  const [before] = /\s?[\p{L}\p{M}\p{N}]*$/u.exec(words.slice(0, index))!;
  const [after] = /^[\p{L}\p{M}\p{N}]*/u.exec(words.slice(index + deleteCount))!;
  return {
    index: index - before.length,
    deleteCount: before.length + deleteCount + after.length,
    insert: before + insert + after,
  };
}

function ownLetters(
  words: string,
  { index, deleteCount }: TextSplice,
  isOwnAt: (place: number) => boolean,
): string {
  return words
    .slice(index, index + deleteCount)
    .split('')
    .filter((_, place) => isOwnAt(index + place))
    .join('');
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
