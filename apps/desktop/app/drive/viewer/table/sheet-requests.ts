// The service's answers about a table: some rows of a delimited file, or the beginning of a workbook's sheet.
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';

export interface SheetRows {
  /** The names of the columns. */
  header: string[];
  /** A row may be shorter or longer than the header. */
  rows: string[][];
  /** Rows in the file, without the header. */
  total: number;
}

export interface SheetPreview {
  /** The names of all sheets of the workbook. */
  sheets: string[];
  /** The sheet's first rows, each cell as it is shown. */
  rows: string[][];
  /** Rows in the sheet. */
  total: number;
}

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
  const query = new URLSearchParams({ offset: String(offset), limit: String(limit) });
  return ask(`/sheet-rows/${encodeMediaPath(path)}?${query}`, 'csv too large to read', signal);
}

/** What the service shows of one sheet, counted from 0. */
export function fetchSheetPreview(path: string, sheet: number, limit = 2000): Promise<SheetPreview> {
  const query = new URLSearchParams({ sheet: String(sheet), limit: String(limit) });
  return ask(`/sheet-preview/${encodeMediaPath(path)}?${query}`, 'workbook too large to preview');
}

/** The failure of a service that has no such route. */
export function readsNoTables(error: unknown): boolean {
  return error instanceof Error && /^HTTP (?:404|405|501)$/.test(error.message);
}

async function ask<Answer>(route: string, tooLarge: string, signal?: AbortSignal): Promise<Answer> {
  const response = await fetch(apiBase() + route, {
    signal,
    headers: credentialHeaders(),
    credentials: 'include',
  });
  if (response.status === 413) throw new SheetTooLarge(tooLarge);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}
