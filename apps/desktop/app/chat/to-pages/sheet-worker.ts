// The thread in which one spreadsheet is read.
import { type CellObject, read, SSF, utils } from '@e965/xlsx';
import { answerWith } from './in-worker.ts';
import type { ReadSheet, SheetJob } from './sheet-page.ts';

const MOST_SHEETS = 12;
const MOST_ROWS = 200;
/** Blank rows may stand between those that are wanted. */
const ROWS_READ = 10_000;

answerWith(({ content }: SheetJob): ReadSheet[] => {
  const options = {
    dense: true,
    raw: true,
    sheetRows: ROWS_READ,
    cellHTML: false,
    cellFormula: false,
    cellNF: true,
  };
  const { SheetNames, Sheets } = read(content, {
    ...options,
    type: typeof content === 'string' ? 'string' : 'array',
  });
  return SheetNames.slice(0, MOST_SHEETS).map((name) => {
    const cells: (CellObject | undefined)[][] = Sheets[name]!['!data'] ?? [];
    // Nobody can read the number of a day.
    for (const cell of cells.flat())
      if (cell?.t === 'n' && cell.w && SSF.is_date(String(cell.z ?? '')))
        Object.assign(cell, { t: 's', v: cell.w, z: undefined });
    const rows = utils.sheet_to_json<unknown[]>(Sheets[name]!, { header: 1, raw: true, blankrows: false });
    return { name, rows: rows.slice(0, MOST_ROWS).map((row) => Array.from(row, (value) => value ?? '')) };
  });
});
