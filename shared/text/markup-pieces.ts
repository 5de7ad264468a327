// Markup as its tags, character references, words and all other characters: what is compared and changed one by one when two
// people's changes are put together.
import { VOID_ELEMENTS } from '../page/markup-tags.ts';

/** A text as its tags, character references, words and all other characters, each with the place where it begins. */
export interface Pieces {
  list: string[];
  starts: number[];
}

const [COMMENT, TAG, GAP] = ['<!--.*?-->', '<[^>]*>', '(?<=>)\\s+(?=<)'];
const OTHER = '&#?\\w+;|[\\p{L}\\p{M}\\p{N}_]+|.';

/**
 * What pieces are, up to the end of the last comment, up to that of the last tag, and behind it: to look there for an end that doesn't come would
 * take a reading of the whole text at each "<". Each is made at its first use: a page that opens needs none, and would wait for them.
 */
type Pattern = (part: number) => RegExp;

const patternOf = (...first: string[]): Pattern => {
  const made: RegExp[] = [];
  return (part) =>
    (made[part] ??= new RegExp([...first, ...[COMMENT, TAG, OTHER].slice(part)].join('|'), 'gsu'));
};

export const PIECE = patternOf();

/** All space between two tags is one piece: blank lines and set-in ones would say more than a word. */
export const PIECE_OR_GAP = patternOf(GAP);

/** More pieces than this are not compared one by one. */
export const MOST_PIECES = 40_000;

export const WORD = /^[\p{L}\p{M}\p{N}_]+$/u;

/** Words are cut around these `parts`. */
export function piecesOf(text: string, parts: readonly string[] = [], pattern = PIECE): Pieces {
  const pieces: Pieces = { list: [], starts: [] };
  const lastEnd = (mark: string) => text.lastIndexOf(mark) + 1 && text.lastIndexOf(mark) + mark.length;
  const ends = [lastEnd('-->'), lastEnd('>'), text.length];
  let at = 0;
  for (const [part, end] of ends.entries()) {
    const reader = pattern(part);
    while (at < end) {
      reader.lastIndex = at;
      const match = reader.exec(text)![0];
      for (const piece of parts.length && WORD.test(match) ? cutAround(match, parts) : [match]) {
        pieces.list.push(piece);
        pieces.starts.push(at);
        at += piece.length;
      }
    }
  }
  pieces.starts.push(text.length);
  return pieces;
}

function cutAround(word: string, parts: readonly string[]): string[] {
  const part = parts.find((one) => word.includes(one));
  if (!part || part === word) return [word];
  const at = word.indexOf(part);
  const rest = [word.slice(0, at), word.slice(at + part.length)] as const;
  const [before, after] = rest.map((side) => (side ? cutAround(side, parts) : [])) as [string[], string[]];
  return [...before, part, ...after];
}

/**
 * Two words become one when paragraphs are joined or when somebody begins to write right before a word, and one becomes
 * two: these are the words that stand whole in one text and within a word in another, the longest first.
 */
export function partsOfWords(...texts: string[]): string[] {
  const words = texts.map((text) => new Set(withoutTags(text).match(WORDS)));
  const all = new Set(words.flatMap((some) => [...some]));
  const differing = [...all].filter((word) => !words.every((some) => some.has(word)));
  if (differing.length > MOST_DIFFERING) return [];
  const inOthers = differing.filter(
    (part) => part.length > 1 && differing.some((word) => word !== part && word.includes(part)),
  );
  // Both have joined the same two: what stood apart before is cut there for all.
  const parts = inOthers.filter((part) => !isMadeOf(part, inOthers));
  const shared = differing.flatMap((word) => sharedParts(word, parts));
  const apart = parts.filter((part) => !shared.some((one) => part.includes(one)));
  return [...apart, ...shared].sort((a, b) => b.length - a.length);
}

function withoutTags(text: string): string {
  const end = text.lastIndexOf('>') + 1;
  return text.slice(0, end).replace(/<[^>]*>|&#?\w+;/g, ' ') + text.slice(end).replace(/&#?\w+;/g, ' ');
}

/** Whether it is several of them, one behind the other. */
function isMadeOf(word: string, parts: readonly string[]): boolean {
  const ends = new Set([0]);
  // Grows as it is gone through. Each place once: there are very many ways to cut a line of underscores.
  for (const end of ends)
    for (const part of parts) if (part !== word && word.startsWith(part, end)) ends.add(end + part.length);
  return ends.has(word.length);
}

/** Three words in one: of "onetwo" and "twothree", "onetwothree" holds neither whole beside the other, but "two" between them. */
function sharedParts(word: string, parts: readonly string[]): string[] {
  const inside = parts.filter((part) => part !== word && word.includes(part));
  return inside.flatMap((one) => {
    const [start, end] = [word.indexOf(one), word.indexOf(one) + one.length];
    return inside
      .map((other) => ({ from: word.indexOf(other, start + 1), length: other.length }))
      .filter(({ from, length }) => from > start && from < end - 1 && from + length > end)
      .map(({ from }) => word.slice(from, end));
  });
}

const WORDS = /[\p{L}\p{M}\p{N}_]+/gu;

const MOST_DIFFERING = 100;

/** Its words are cut at these places, which are in their order, but for one of them. */
export function cutAt({ list, starts }: Pieces, places: readonly number[], whole = -1): Pieces {
  const cut: Pieces = { list: [], starts: [] };
  let next = 0;
  for (const [at, piece] of list.entries()) {
    let start = starts[at]!;
    const end = start + piece.length;
    for (; next < places.length && places[next]! < end; next++) {
      const place = places[next]!;
      if (place <= start || at === whole || !WORD.test(piece)) continue;
      cut.list.push(piece.slice(start - end, place - end));
      cut.starts.push(start);
      start = place;
    }
    cut.list.push(piece.slice(start - end || 0));
    cut.starts.push(start);
  }
  cut.starts.push(starts.at(-1)!);
  return cut;
}

/** One piece becomes two, at this place of the text. */
export function cutPiece({ list, starts }: Pieces, piece: number, place: number): Pieces {
  const length = place - starts[piece]!;
  const both = list[piece]!;
  return {
    list: list.toSpliced(piece, 1, both.slice(0, length), both.slice(length)),
    starts: starts.toSpliced(piece + 1, 0, place),
  };
}

/** Also one that doesn't break. */
export function isSpace(piece: string): boolean {
  return /^(?:\s|&nbsp;)/.test(piece);
}

/** The first and last piece of each element; null when a tag has no partner. */
export function elementsOf({ list }: Pieces): [from: number, to: number][] | null {
  const open: number[] = [];
  const elements: [number, number][] = [];
  for (const [at, piece] of list.entries()) {
    const depth = depthOf(piece);
    if (depth > 0) open.push(at);
    if (depth >= 0) continue;
    const name = piece.slice(2, -1).trim().toLowerCase();
    const begins = (start: number | undefined) =>
      start !== undefined && new RegExp(`^<${name}[\\s/>]`, 'i').test(list[start]!);
    while (open.length && !begins(open.at(-1)) && endsByItself(list[open.at(-1)!]!)) open.pop();
    if (!begins(open.at(-1))) return null;
    elements.push([open.pop()!, at]);
  }
  return open.every((start) => endsByItself(list[start]!)) ? elements.reverse() : null;
}

/**
 * Of a paragraph in another one browsers make two, and leave the words behind it without any: somebody has parted a paragraph at the
 * very break that somebody else takes away.
 */
export function holdsParagraph({ list }: Pieces, [first, last]: [from: number, to: number]): boolean {
  return endsByItself(list[first]!) && list.slice(first + 1, last).some(endsByItself);
}

/** A paragraph needs no end tag. */
function endsByItself(tag: string): boolean {
  return /^<p[\s>]/i.test(tag);
}

/** By how much a tag leads into elements, or out of them. */
export function depthOf(piece: string): number {
  if (piece.startsWith('</')) return -1;
  const name = /^<([a-z][^\s/>]*)/i.exec(piece)?.[1];
  return name && !VOID_ELEMENTS.has(name.toLowerCase()) ? 1 : 0;
}
