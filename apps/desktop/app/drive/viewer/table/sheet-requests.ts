// The service's answers about a table: some rows of a delimited file, or the beginning of a workbook's sheet.
import type { SheetPreview, SheetRows } from '#shared/service/conversions.ts';
import { fetchRoute, type RouteResponse } from '../../../core/service/ask.ts';
import { detectLocale } from '../../../core/words/translate.ts';

/** The file is too large to be read or previewed. */
export class SheetTooLarge extends Error {
  override name = 'SheetTooLarge';
}

/** Fails with `SheetTooLarge`, or with "HTTP " and the status. */
export function fetchSheetRows(
  path: string,
  offset: number,
  limit: number,
  signal?: AbortSignal,
): Promise<SheetRows> {
  const asked = fetchRoute('GET /sheet-rows/*', { rest: path }, { query: { offset, limit }, signal });
  return answerTo(asked, 'csv too large to read');
}

/** What the service shows of one sheet, counted from 0. */
export function fetchSheetPreview(path: string, sheet: number, limit = 2000): Promise<SheetPreview> {
  const query = { sheet, limit, lang: detectLocale() };
  const asked = fetchRoute('GET /sheet-preview/*', { rest: path }, { query });
  return answerTo(asked, 'workbook too large to preview');
}

/** The failure of a service that has no such route. */
export function readsNoTables(error: unknown): boolean {
  return error instanceof Error && /^HTTP (?:404|405|501)$/.test(error.message);
}

async function answerTo<Answer>(asked: Promise<RouteResponse<Answer>>, tooLarge: string): Promise<Answer> {
  const response = await asked;
  if (response.status === 413) throw new SheetTooLarge(tooLarge);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}
