// Two people have written below the data of a sheet at once: the rows that it grew by stand there twice, under the same
// ids. What is in the second of two such rows belongs in the first.
import type { TextSplice } from '../text/text-merge.ts';

/** From the end of the text to its start. `isMine` says who wrote what stands at a place: one window joins each pair. */
export function joinTwinRows(text: string, isMine: (at: number) => boolean): TextSplice[] {
  const splices: TextSplice[] = [];
  const known = new Map<string, Cell[]>();
  for (const { 0: row, 1: id, index } of text.matchAll(ROW)) {
    const first = known.get(id!);
    const cells = cellsIn(row, index);
    if (!first) known.set(id!, cells);
    else if (isMine(index)) {
      const start = text.slice(0, index).trimEnd().length;
      splices.push({ index: start, deleteCount: index + row.length - start, insert: '' });
      splices.push(...first.flatMap((cell, at) => fill(cell, cells[at])));
      const more = text.slice(cells[first.length]?.start, cells.at(-1)?.end);
      const last = first.at(-1);
      if (last && cells.length > first.length) splices.push({ index: last.end, deleteCount: 0, insert: more });
    }
  }
  return splices.sort((one, other) => other.index - one.index);
}

interface Cell {
  start: number;
  tag: string;
  words: string;
  /** Where the words begin. */
  index: number;
  end: number;
}

const ROW = /<tr\b[^<>]* data-lumivex-ele-id="([^"]*)"[^<>]*>(?:(?!<\/?t(?:r|able)\b).)*<\/tr>/gs;
const CELL = /(<(t[dh])\b[^<>]*>)(.*?)<\/\2>/gs;
const ATTRIBUTE = /\s([^\s=<>"]+)(?:="[^"]*")?/g;

function cellsIn(row: string, start: number): Cell[] {
  return [...row.matchAll(CELL)].map(({ 0: whole, 1: tag, 3: words, index }) => ({
    start: start + index,
    tag: tag!,
    words: words!,
    index: start + index + tag!.length,
    end: start + index + whole.length,
  }));
}

/** Where both have written in one cell, the first stays. */
function fill(cell: Cell, twin: Cell | undefined): TextSplice[] {
  if (cell.words.trim() || !twin?.words.trim()) return [];
  cell.words = twin.words;
  const names = attributesOf(cell).map(([name]) => name);
  const more = attributesOf(twin).flatMap(([name, attribute]) => (names.includes(name) ? [] : [attribute]));
  const words = { index: cell.index, deleteCount: 0, insert: twin.words };
  return more.length ? [words, { index: cell.index - 1, deleteCount: 0, insert: more.join('') }] : [words];
}

function attributesOf({ tag }: Cell): [name: string, attribute: string][] {
  return Array.from(tag.matchAll(ATTRIBUTE), ([attribute, name]) => [name!, attribute]);
}
