// A spreadsheet or a delimited file as a document page with a table for each sheet.
import { textOf } from '../../drive/viewer/read-file.ts';
import { readIn } from './in-worker.ts';
import { DOC_FOOT, DOC_HEAD, esc } from './page-frames.ts';

export interface SheetJob {
  /** A workbook, or the text of a delimited file. */
  content: Uint8Array | string;
}

export interface ReadSheet {
  name: string;
  /** The first of them, with the values as they are stored and without blank ones. */
  rows: unknown[][];
}

const MOST_COLUMNS = 30;

/** Fails when no sheet has rows, and as the reader of spreadsheets does. */
export async function sheetToPageHtml(file: File, title: string): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  // As text, so that letters stay what they are and "00123" keeps its zeros.
  const content = /\.[ct]sv$/i.test(file.name) ? textOf({ bytes, isCut: false }) : bytes;
  const worker = new Worker(new URL('./sheet-worker.ts', import.meta.url), { type: 'module' });
  const sheets = await readIn<ReadSheet[]>(worker, { content } satisfies SheetJob);
  const tables = sheets
    .filter(({ rows }) => rows.length > 0)
    .map(({ name, rows }) => (sheets.length > 1 ? `<h2>${esc(name)}</h2>\n` : '') + tableOf(rows));
  if (tables.length === 0) throw new Error('empty sheet');
  return `${DOC_HEAD(title)}<h1>${esc(title)}</h1>\n${tables.join('\n')}${DOC_FOOT}`;
}

function tableOf(rows: readonly unknown[][]): string {
  const width = Math.min(MOST_COLUMNS, Math.max(...rows.map((row) => row.length)));
  const lines = rows.map((row, at) => {
    const tag = at === 0 ? 'th' : 'td';
    const cells = Array.from({ length: width }, (_, column) => `<${tag}>${esc(row[column])}</${tag}>`);
    return `<tr>${cells.join('')}</tr>`;
  });
  return `<div class="sv-sheet"><table>${lines.join('')}</table></div>`;
}
