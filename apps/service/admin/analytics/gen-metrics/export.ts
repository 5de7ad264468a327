// The generations of a window as a file: a row for each, without whoever has asked for it.
import { csvField, neutralizeSpreadsheetFormula } from '#shared/sheets/csv-field.ts';
import type { Question } from '../measures/question.ts';
import { inHours, type Timed, timed } from './gen-metrics.ts';

type Row = Record<string, string | number | null>;

/** `format` in the query is "json", or else a table for spreadsheet programs is meant. */
export function genMetricsFile(question: Question, query: URLSearchParams): Response {
  const rows = timed(inHours(question, query)).map(rowOf);
  return query.get('format') === 'json'
    ? Response.json(rows)
    : new Response(toCsv(rows), { headers: { 'Content-Type': 'text/csv; charset=utf-8' } });
}

function rowOf({ run, end, ms, chars }: Timed): Row {
  return {
    generation: run.id,
    // As spreadsheet programs read a time.
    started_utc: new Date(run.at).toISOString().slice(0, 19).replace('T', ' '),
    kind: run.kind,
    door: run.door,
    content_type: run.contentType,
    end: end.toLowerCase(),
    waiting_ms: ms.queued ?? null,
    planning_ms: ms.planned ?? null,
    writing_ms: ms.written ?? null,
    saving_ms: ms.saved ?? null,
    total_ms: ms.total ?? null,
    page_chars: chars,
  };
}

const COLUMNS = Object.keys(rowOf({ run: { at: 0 }, end: 'RUNNING', ms: {}, chars: null } as unknown as Timed));

function toCsv(rows: readonly Row[]): string {
  const written = (value: Row[string]): string =>
    typeof value === 'string' ? csvField(neutralizeSpreadsheetFormula(value)) : String(value ?? '');
  const lines = [COLUMNS, ...rows.map((row) => COLUMNS.map((name) => written(row[name]!)))];
  return `\ufeff${lines.map((fields) => fields.join(',')).join('\r\n')}\r\n`;
}
