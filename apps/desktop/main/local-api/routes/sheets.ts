// A spreadsheet file becomes a sheet page beside it.
import { open, readFile } from 'node:fs/promises';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { failure, json, type LocalApiAnswer, notFound } from '../answers.ts';
import type { RouteTable } from '../api-call.ts';

/** The conversion itself, which belongs to the sheets. */
export interface SpreadsheetConverter {
  /** The names that it takes. */
  accepts: RegExp;
  /** Fails with a `SpreadsheetConvertError`, whose message is for people, when the file can't become a sheet. */
  convert(source: SpreadsheetSource): Promise<SpreadsheetConversion>;
  /** The reader of workbooks, loaded when the first one is converted. */
  loadReader(): Promise<unknown>;
}

export interface SpreadsheetSource {
  name: string;
  size: number;
  /** Both ends are included; fewer bytes at the end of the file. */
  readRange(start: number, end: number): Promise<Uint8Array>;
  readAll(): Promise<Uint8Array>;
  XLSX?: unknown;
}

export interface SpreadsheetConversion {
  title: string;
  html: string;
  sheets: number;
  keptRows: number;
  totalRows: number;
  /** What the page is called, without an ending. */
  outputBase: string;
}

export function sheetRoutes(
  store: LocalStore,
  converter: SpreadsheetConverter,
  log: (line: string) => void,
): RouteTable {
  async function convertSheet(rel: string): Promise<LocalApiAnswer> {
    const started = performance.now();
    const { outputBase, html, sheets, keptRows, totalRows } = await converter.convert(
      await sourceOf(store, rel, converter),
    );
    const page = await store.createFile(parentRel(rel), `${outputBase}.html`, {
      ensureUnique: true,
      uniqueStyle: 'paren',
      content: html,
    });
    const ms = Math.round(performance.now() - started);
    log(`[local-api] convert-to-sheet ${sheets} sheet(s) ${keptRows}/${totalRows} rows ms=${ms}`);
    return json(200, { path: store.keyOf(page.rel), sheets, keptRows, totalRows });
  }

  return {
    async 'POST /files/convert-to-sheet'(call) {
      const rel = store.relOf(call.json().path);
      if (!converter.accepts.test(rel)) return failure(400, 'Only CSV and Excel files can be converted');
      if ((await store.stat(rel))?.type !== 'file') return notFound();
      try {
        return await convertSheet(rel);
      } catch (error) {
        const { name, message } = error instanceof Error ? error : new Error(String(error));
        if (name === 'SpreadsheetConvertError') return failure(400, message);
        log(`[local-api] convert-to-sheet failed: ${message.slice(0, 120)}`);
        return failure(500, 'This file could not be converted.');
      }
    },
  };
}

async function sourceOf(
  store: LocalStore,
  rel: string,
  converter: SpreadsheetConverter,
): Promise<SpreadsheetSource> {
  const { path, facts } = await store.fileAt(rel);
  return {
    name: baseName(rel),
    size: facts.size,
    async readRange(start, end) {
      const file = await open(path, 'r');
      try {
        const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.max(0, end - start + 1)), {
          position: start,
        });
        return buffer.subarray(0, bytesRead);
      } finally {
        await file.close();
      }
    },
    readAll: () => readFile(path),
    ...(/\.xlsx?$/i.test(rel) ? { XLSX: await converter.loadReader() } : {}),
  };
}
