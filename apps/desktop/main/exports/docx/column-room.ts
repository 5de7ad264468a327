// How wide the columns of a table are, so that no word and no figure in it breaks in the middle. The browser that laid the page out
// had measured its letters; a word processor has other ones.
import type { DocxBlock, DocxCell, DocxRun } from '#shared/exports/docx-model.ts';

export interface ColumnRoom {
  /** In twentieths of a point. */
  sizes: number[];
  /** How large letters and margins are in it: smaller than 1 where the words need more than the page has. */
  scale: number;
}

/** `margins` are those beside the words of a cell. Where the widths of the page do, they stay. */
export function columnRoom(
  rows: readonly (readonly { cell: DocxCell; from: number }[])[],
  sizes: readonly number[],
  margins: number,
): ColumnRoom {
  const needed = sizes.map(() => 0);
  for (const { cell, from } of rows.flat()) {
    if (cell.colSpan > 1) continue;
    const longest = Math.max(longestWord(cell.runs), ...(cell.blocks ?? []).map(longestIn));
    const runs = [cell.runs, ...(cell.blocks ?? []).map((one) => (one.kind === 'paragraph' ? one.runs : []))];
    const isLaidOut =
      cell.blocks?.some(({ kind }) => kind === 'table') || runs.flat().some(({ imageRef }) => imageRef);
    needed[from] = Math.max(needed[from]!, isLaidOut ? sizes[from]! : 0, longest && longest + margins);
  }
  // A column without a word, such as one to be filled in by hand, keeps some room.
  for (const [at, size] of sizes.entries()) needed[at] ||= Math.min(size, 2 * margins);
  if (needed.every((width, at) => width <= sizes[at]!)) return { sizes: [...sizes], scale: 1 };
  const [total, all] = [sum(sizes), sum(needed)];
  if (all >= total) {
    const share = total / all;
    return { sizes: needed.map((width) => Math.floor(width * share)), scale: Math.max(LEAST_SCALE, share) };
  }
  // The others give what they can spare.
  const wide = sizes.map((size, at) => Math.max(size, needed[at]!));
  const spare = wide.map((size, at) => size - needed[at]!);
  const given = (sum(wide) - total) / sum(spare);
  return { sizes: wide.map((size, at) => Math.floor(size - spare[at]! * given)), scale: 1 };
}

/** The runs in letters of another size. */
export function scaledRuns(runs: readonly DocxRun[], scale: number): DocxRun[] {
  if (scale === 1) return [...runs];
  return runs.map((run) => ({ ...run, sizeHalfPt: Math.max(1, Math.round(sizeOf(run) * scale)) }));
}

export function scaledBlocks(blocks: readonly DocxBlock[], scale: number): DocxBlock[] {
  if (scale === 1) return [...blocks];
  return blocks.map((block) =>
    block.kind === 'paragraph' ? { ...block, runs: scaledRuns(block.runs, scale) } : block,
  );
}

/** Smaller letters can't be read. */
const LEAST_SCALE = 0.5;
const USUAL_HALF_PT = 22;
/** An address may break anywhere. */
const MOST_LETTERS = 24;
/** Letters of other typefaces are wider. */
const ROOM = 1.08;

function sizeOf({ sizeHalfPt = USUAL_HALF_PT }: DocxRun): number {
  return sizeHalfPt;
}

function longestIn(block: DocxBlock): number {
  return block.kind === 'paragraph' ? longestWord(block.runs) : 0;
}

/** In twentieths of a point. A word may change its format midway. */
function longestWord(runs: readonly DocxRun[]): number {
  let [longest, width, letters] = [0, 0, 0];
  for (const run of runs) {
    for (const letter of run.text) {
      if (BREAKS.test(letter)) [width, letters] = [0, 0];
      else if (++letters <= MOST_LETTERS) width += widthOf(letter) * sizeOf(run) * 10 * (run.bold ? 1.07 : 1);
      longest = Math.max(longest, width);
      if (letter === '-') [width, letters] = [0, 0];
    }
  }
  return Math.ceil(longest * ROOM);
}

/** White space that doesn't hold words together, and scripts that are written without any. */
const BREAKS =
  /[^\S\u00A0\u202F]|[\u0E00-\u0EFF\u1000-\u109F\u1780-\u17FF\u3000-\u9FFF\uAC00-\uD7AF\uF900-\uFAFF]/;

/** As a share of the size of its letters. */
function widthOf(letter: string): number {
  if (/[ijlI.,:;'’|!\u00A0\u202F]/.test(letter)) return 0.29;
  if (/[frt()[\]/-]/.test(letter)) return 0.38;
  if (/[mwMW%@]/.test(letter)) return 0.87;
  return /\p{Lu}/u.test(letter) ? 0.69 : 0.56;
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((all, one) => all + one, 0);
}
