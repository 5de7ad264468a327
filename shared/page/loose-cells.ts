// One person has put a cell into a row that another has deleted: it stays behind outside of all rows, and browsers would make a row of
// it.
import type { TextSplice } from '../text/text-merge.ts';
import { elementAt } from './mend-blocks.ts';

/** What takes away such cells as far as nobody has written in them, from the end of the text to its start. */
export function dropLooseCells(text: string): TextSplice[] {
  const splices: TextSplice[] = [];
  /** Of each table that is open there: whether a row is. */
  const isInRow: boolean[] = [];
  let end = 0;
  for (const { 0: tag, 1: slash, 2: name, index } of text.matchAll(TAG)) {
    if (index < end) continue;
    if (/table/i.test(name!)) {
      if (slash) isInRow.pop();
      else isInRow.push(false);
    } else if (/tr/i.test(name!)) {
      if (isInRow.length > 0) isInRow[isInRow.length - 1] = !slash;
    } else if (!slash && isInRow.at(-1) === false) {
      const cell = elementAt(text, index) ?? tag;
      end = index + cell.length;
      if (EMPTY.test(cell)) splices.unshift({ index, deleteCount: cell.length, insert: '' });
    }
  }
  return splices;
}

const TAG = /<(\/?)(table|tr|t[dh])(?=[\s>])[^<>]*>/gi;
const EMPTY = /^<[^<>]*>(?:\s|&nbsp;|<br\b[^<>]*>)*(?:<\/t[dh]>)?$/i;
