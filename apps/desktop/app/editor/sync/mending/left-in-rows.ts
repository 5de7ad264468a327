// Two people have made the same row of a sheet at once, and one of them has joined both. What a third had just put into the row
// that is gone belongs in the same cell of the one that is left.
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { LeavingDeletion } from './homeless-words.ts';

/**
 * The splices that take them there, from the end of `now` to its start. Null when they stood in no such row. Others' words may lie among
 * them that this window has never seen in a row: these see to them.
 */
export function putIntoCells(
  now: string,
  { before, left }: LeavingDeletion,
  isMine: (at: number) => boolean,
): TextSplice[] | null {
  const splices: TextSplice[] = [];
  let wereInRows = false;
  for (const { was, is, length } of left) {
    const cell = cellAround(before, was);
    const isTwin = cell !== null && before.indexOf(cell.mark) < before.lastIndexOf(cell.mark);
    const place = isTwin ? placeOfCell(now, cell) : -1;
    const areMine = isMine(is);
    if (place < 0 && areMine) return null;
    wereInRows ||= place >= 0;
    if (!areMine) continue;
    const words = now.slice(is, is + length);
    const tagEnd = now.indexOf('>', place);
    const isAttribute = isInTag(before, was);
    const isFree = isAttribute
      ? !now.slice(now.lastIndexOf('<', place), tagEnd).includes(words.trim())
      : now.startsWith('</', tagEnd + 1);
    if (isFree) splices.push({ index: isAttribute ? tagEnd : tagEnd + 1, deleteCount: 0, insert: words });
    splices.push({ index: is, deleteCount: length, insert: '' });
  }
  return wereInRows ? splices.sort((one, other) => other.index - one.index) : null;
}

/**
 * Somebody has deleted the column that a cell stood in, which these splices would put back into its row alone: all behind it would belong to
 * other columns then. It goes to the end of the row instead.
 */
export function behindRow(now: string, homes: readonly TextSplice[]): readonly TextSplice[] {
  const [end, start] = homes;
  if (homes.length !== 2 || !/^<\/t[dh]>$/i.test(end!.insert) || !/^<t[dh]\b[^<>]*>$/i.test(start!.insert))
    return homes;
  const words = now.slice(start!.index, end!.index);
  const behind = now.indexOf('</tr', end!.index);
  return [
    { index: behind, deleteCount: 0, insert: start!.insert + words + end!.insert },
    { index: start!.index, deleteCount: words.length, insert: '' },
  ];
}

/** A cell by its id as it stands in its tag, or, in a long sheet, by that of its row and its place there. */
export interface NamedCell {
  mark: string;
  inRow: number | null;
}

/** The cell that a place lies in. */
export function cellAround(text: string, at: number): NamedCell | null {
  const end = isInTag(text, at) ? text.indexOf('>', at) + 1 : at;
  const start = text.lastIndexOf('<tr', at);
  const tags = Array.from(text.slice(start, end).matchAll(CELL_TAG), ([tag]) => tag);
  const tag = tags.at(-1);
  if (!tag || tag.startsWith('</')) return null;
  const own = tag.match(ID_IN_TAG)?.[0];
  if (own) return { mark: own, inRow: null };
  const row = text.slice(start, text.indexOf('>', start)).match(ID_IN_TAG)?.[0];
  return row ? { mark: row, inRow: tags.filter((one) => !one.startsWith('</')).length - 1 } : null;
}

/** As the formulas of a sheet know it. */
export function cellName({ mark, inRow }: NamedCell): string {
  const id = mark.slice(mark.indexOf('"') + 1, -1);
  return inRow === null ? id : `${id} ${inRow}`;
}

/** A place in the cell's tag; -1 when the text has no such cell. */
export function placeOfCell(text: string, { mark, inRow }: NamedCell): number {
  const at = text.indexOf(mark);
  if (at < 0 || inRow === null) return at;
  const cells = [...text.slice(at, text.indexOf('</tr', at)).matchAll(CELL_TAG)].filter(
    ([tag]) => !tag.startsWith('</'),
  );
  return cells[inRow] ? at + cells[inRow].index : -1;
}

const CELL_TAG = /<\/?t[dh]\b[^<>]*>/g;
