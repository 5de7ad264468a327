// The page that a new sheet starts as: one tab with a few empty cells.
import { sheetDocumentHtml, sheetTabHtml } from './sheet-markup.ts';

export function blankSheetHtml(title: string, tabName: string, locale = 'en'): string {
  const rows = Array.from({ length: 3 }, () => `<tr>${'<td></td>'.repeat(3)}</tr>`);
  return sheetDocumentHtml(title, [sheetTabHtml(tabName, rows.join(''))], locale);
}

/** A page that is the main page of its folder is called after that. */
export function sheetTitleFromFile(fileName: string, fallback: string): string {
  const name = fileName.replace(/\.html?$/i, '').trim();
  return !name || name.toLowerCase() === 'index' ? fallback : name;
}
