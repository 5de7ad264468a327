// A workbook as an Excel file in which each line of a cell stands on a line of its own.
import type { CellObject, WorkBook, WorkSheet } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { loadWorkbookLibrary } from '../workbook-library.ts';

export async function workbookFile(workbook: WorkBook): Promise<Uint8Array> {
  const { utils, write } = await loadWorkbookLibrary();
  const hasLines = Object.values(workbook.Sheets)
    .map((sheet) => markLines(sheet, utils.decode_cell))
    .some(Boolean);
  const bytes: Uint8Array = write(workbook, { type: 'buffer', bookType: 'xlsx', compression: true });
  if (!hasLines) return bytes;
  // The library can't write how a text is aligned: the format of texts says it, which no other cells have.
  const parts = unzipSync(bytes);
  const styles = strFromU8(parts[STYLES]!).replace(
    /<xf numFmtId="49"([^>]*)\/>/g,
    '<xf numFmtId="49"$1 applyAlignment="1"><alignment vertical="top" wrapText="1"/></xf>',
  );
  return zipSync({ ...parts, [STYLES]: strToU8(styles) });
}

/** Gives the cells with several lines the format of texts, and their rows the height of all lines. */
function markLines(sheet: WorkSheet, placeOf: (name: string) => { r: number }): boolean {
  let hasLines = false;
  for (const [name, cell] of Object.entries(sheet) as [string, CellObject][]) {
    if (name.startsWith('!') || cell.t !== 's' || !String(cell.v).includes('\n')) continue;
    cell.z = '@';
    const { r } = placeOf(name);
    const rows = (sheet['!rows'] ??= []);
    const height = LINE_HEIGHT * Math.min(MOST_LINES, String(cell.v).split('\n').length);
    rows[r] = { ...rows[r], hpt: Math.max(height, rows[r]?.hpt ?? 0) };
    hasLines = true;
  }
  return hasLines;
}

const STYLES = 'xl/styles.xml';
/** In points. Excel shows no row that is higher than 409. */
const LINE_HEIGHT = 15;
const MOST_LINES = 27;
