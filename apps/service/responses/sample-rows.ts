// Answers as a dataset's file holds them.
import type { DatasetRow } from '#shared/responses/page-forms.ts';

export function rowLines(rows: readonly DatasetRow[]): string {
  return rows.map((row) => `${JSON.stringify(row)}\n`).join('');
}
