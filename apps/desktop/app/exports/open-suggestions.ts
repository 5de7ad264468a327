import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import type { ExportFormat } from '#shared/exports/export-format.ts';

/** Whether readers of a file in this format would see words that are only suggested. */
export function showsSuggestions(html: string, format: ExportFormat): boolean {
  return format !== 'txt' && format !== 'csv' && html.includes(` ${SUGGESTION_ATTRS.id}="`);
}
