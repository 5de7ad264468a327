// Where a table's rows come from: the service, or the file itself where the service reads no tables.
import type { SheetRows } from '#shared/service/conversions.ts';
import { readBytes, textOf } from '../read-file.ts';
import { type DelimitedText, delimitedText } from './delimited-text.ts';
import { fetchSheetRows, readsNoTables, SheetTooLarge } from './sheet-requests.ts';

export type RowSource = (offset: number, limit: number, signal: AbortSignal) => Promise<SheetRows>;

/** A file beyond this would fill the memory of the window. */
const MOST_BYTES = 150_000_000;

export function rowSource(path: string): RowSource {
  let file: DelimitedText | null = null;
  return async (offset, limit, signal) => {
    if (!file) {
      try {
        return await fetchSheetRows(path, offset, limit, signal);
      } catch (error) {
        if (!readsNoTables(error)) throw error;
      }
      file = await readTable(path, signal);
    }
    return { header: file.header, rows: file.rows(offset, limit), total: file.total };
  };
}

async function readTable(path: string, signal: AbortSignal): Promise<DelimitedText> {
  const bytes = await readBytes(path, { signal, most: MOST_BYTES });
  if (bytes.isCut) throw new SheetTooLarge('csv too large to read');
  return delimitedText(textOf(bytes), /\.tsv$/i.test(path) ? '\t' : undefined);
}
