// Cuts text of scripts that are written without spaces into pieces that can be looked for. The platform knows the words
// of Chinese and Japanese; where it doesn't, every two neighbouring characters are a piece.

import { NO_SPACE_CH } from '../words/compile.ts';

export type Piece = readonly [start: number, end: number];

const HAN_KANA = '[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}ー々]';
export const SPACELESS_CH = new RegExp(NO_SPACE_CH, 'u');
/** A run of Han and Kana, or one of other scripts without spaces. */
export const SUBRUN = new RegExp(
  `${HAN_KANA}+|(?:(?!${HAN_KANA})${NO_SPACE_CH})(?:(?!${HAN_KANA})(?:${NO_SPACE_CH}|\\p{M}))*`,
  'gu',
);
export const HAN_KANA_RUN = new RegExp(`^${HAN_KANA}+$`, 'u');
export const HAN_WORD = /^[\p{Script=Han}々]+$/u;

export const CUT_CACHE_LEN = 64;
export const CUT_CACHE_MAX = 500;
const CUTS = new Map<string, readonly Piece[]>();

let segmenter: Intl.Segmenter | null | undefined;

/** What finds the words of a language without spaces, where the platform has it. */
export function wordSegmenter(): Intl.Segmenter | null {
  if (segmenter === undefined) {
    segmenter =
      typeof Intl.Segmenter === 'function' ? new Intl.Segmenter(undefined, { granularity: 'word' }) : null;
  }
  return segmenter;
}

/** Emits the pieces of a run of text that has no spaces, from left to right. */
export function cuts(run: string, emit: (start: number, end: number) => void): void {
  const emitWhole = (start: number, end: number): void => {
    if (end - start >= 2) emit(start, end);
  };
  let from = 0;
  for (const { 0: part, index } of run.matchAll(SUBRUN)) {
    emitWhole(from, index);
    const pieces = HAN_KANA_RUN.test(part) ? hanKanaCuts(part) : pairCuts(part);
    for (const [start, end] of pieces) emit(index + start, index + end);
    from = index + part.length;
  }
  emitWhole(from, run.length);
}

/** The words of a run of Han or Kana; longer words of Han are cut into pairs besides. */
export function hanKanaCuts(run: string): readonly Piece[] {
  if (run.length > CUT_CACHE_LEN) return freshCuts(run);
  let pieces = CUTS.get(run);
  if (!pieces) {
    pieces = freshCuts(run);
    if (CUTS.size >= CUT_CACHE_MAX) CUTS.clear();
    CUTS.set(run, pieces);
  }
  return pieces;
}

function freshCuts(run: string): Piece[] {
  const words = wordSegmenter();
  if (!words) return pairCuts(run);
  const pieces: Piece[] = [];
  for (const { segment, index, isWordLike } of words.segment(run)) {
    if (isWordLike === false || !/[\p{L}\p{N}]/u.test(segment)) continue;
    pieces.push([index, index + segment.length]);
    if (HAN_WORD.test(segment) && [...segment].length >= 3) {
      for (const [start, end] of pairCuts(segment)) pieces.push([index + start, index + end]);
    }
  }
  return pieces;
}

/** Every two neighbouring characters; a character alone is a piece by itself. */
export function pairCuts(run: string): Piece[] {
  const ends: number[] = [];
  let at = 0;
  for (const character of run) ends.push((at += character.length));
  if (ends.length < 2) return run === '' ? [] : [[0, run.length]];
  return ends.slice(1).map((end, index): Piece => [index === 0 ? 0 : ends[index - 1]!, end]);
}
