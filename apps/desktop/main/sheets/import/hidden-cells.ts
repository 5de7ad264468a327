// A workbook may hide its salaries. The page that is made from it shows all that it holds.
import type { WorkBook } from '@e965/xlsx';
import { Parser } from 'htmlparser2';
import type { WorkbookLibrary } from '../workbook-library.ts';
import { cellsOf, textOf } from './worksheet-cells.ts';

/** Whether something stands in sheets, columns or rows that the workbook doesn't show. */
export function hidesCells({ SheetNames, Sheets, Workbook }: WorkBook): boolean {
  return SheetNames.some((name, at) => {
    const sheet = Sheets[name];
    const isHidden = Boolean(Workbook?.Sheets?.[at]?.Hidden);
    const { '!rows': rows = [], '!cols': columns = [] } = sheet ?? {};
    return cellsOf(sheet).some((row, r) =>
      row?.some(
        (cell, c) => cell && textOf(cell) !== '' && (isHidden || rows[r]?.hidden || columns[c]?.hidden),
      ),
    );
  });
}

/** The same of an ODS file: its reader passes over what is hidden there. */
export function odsHidesCells({ CFB }: WorkbookLibrary, bytes: Uint8Array): boolean {
  const part = CFB.find(CFB.read(bytes, { type: 'buffer' }), '/content.xml');
  const hiddenStyles = new Set<string>();
  let [style, hasFound, isSheetHidden, isRowHidden, place] = ['', false, false, false, 0];
  let hiddenColumns: { from: number; to: number }[] = [];
  const parser = new Parser(
    {
      onopentag(name, attributes) {
        const isHidden = /^(?:collapse|filter)$/.test(attributes['table:visibility'] ?? '');
        const from = place;
        const to = from + (Number(attributes['table:number-columns-repeated']) || 1);
        if (name === 'style:style') style = attributes['style:name'] ?? '';
        else if (name === 'style:table-properties') {
          if (attributes['table:display'] === 'false') hiddenStyles.add(style);
        } else if (name === 'table:table') {
          isSheetHidden = hiddenStyles.has(attributes['table:style-name'] ?? '');
          [hiddenColumns, place] = [[], 0];
        } else if (name === 'table:table-row') [isRowHidden, place] = [isHidden, 0];
        else if (name === 'table:table-column') {
          if (isHidden) hiddenColumns.push({ from, to });
          place = to;
        } else if (/^table:(?:covered-)?table-cell$/.test(name)) {
          const isInHidden = hiddenColumns.some((columns) => from < columns.to && to > columns.from);
          hasFound ||= 'office:value-type' in attributes && (isSheetHidden || isRowHidden || isInHidden);
          place = to;
        }
      },
    },
    { xmlMode: true },
  );
  parser.end(Buffer.from((part?.content ?? []) as Uint8Array).toString());
  return hasFound;
}
