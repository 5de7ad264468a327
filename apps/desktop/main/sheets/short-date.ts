// The date format that nearly every workbook has says only "a short date": Excel writes it as the computer's own country does. The reader
// of workbooks knows the American way alone, and 3 April would be shown as "4/3/25", which most of the world reads as 4 March.
import { dayIn } from '#shared/sheets/grid/grid-locale.ts';

/** The same formats with their parts in this country's order; undefined for all others, which say themselves what they show. */
export function ownMomentFormat(code: unknown, locale?: string): string | undefined {
  if (code !== SHORT_DATE && code !== SHORT_MOMENT) return undefined;
  const known = (codes[locale ?? ''] ??= shortDate(locale));
  return known + code.slice(SHORT_DATE.length).replace('h:', 'hh:');
}

const SHORT_DATE = 'm/d/yy';
const SHORT_MOMENT = 'm/d/yy h:mm';
const codes: Record<string, string> = {};

function shortDate(locale?: string): string {
  const code = dayIn(locale).replace(/[^dmy /-]/g, '\\$&');
  return code === 'mm/dd/yyyy' ? 'm/d/yyyy' : code;
}
