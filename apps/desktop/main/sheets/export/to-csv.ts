import { csvField, neutralizeSpreadsheetFormula } from '#shared/sheets/csv-field.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { readSheetTabs } from '../read-sheet-tabs.ts';
import { layout, numberOf } from './tab-layout.ts';
import { NO_SHEET } from './to-xlsx.ts';

/** What the shown tab shows, as a CSV file that spreadsheet programs read in the right encoding. */
export function sheetHtmlToCsv(html: string): { csv: string; tabTitle: string } {
  const tabs = readSheetTabs(html);
  const tab = tabs.find(({ staged }) => staged) ?? tabs[0];
  if (!tab) throw new Error(NO_SHEET);
  const { placed, width, height } = layout(tab);
  const rows = Array.from({ length: height }, () => Array<string>(width).fill(''));
  for (const { r, c, cell } of placed)
    rows[r]![c] = isPlainNumber(cell) ? cell.text : neutralizeSpreadsheetFormula(cell.text);
  while (rows.at(-1)?.every((text) => text === '')) rows.pop();
  const lines = rows.map((fields) => fields.map(csvField).join(','));
  return { csv: `\ufeff${lines.join('\r\n')}\r\n`, tabTitle: tab.title };
}

/** Beside a stored number any text may stand. A telephone number that begins with a plus is no formula, either. */
function isPlainNumber(cell: Parameters<typeof numberOf>[0]): boolean {
  const isNumeric = numberOf(cell) !== undefined || parseNumericText(cell.text) !== null;
  return isNumeric && !/^\s*[=@]|[(|]/.test(cell.text);
}
