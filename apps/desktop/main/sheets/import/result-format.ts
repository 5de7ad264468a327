// How a workbook shows the result of a formula, as a format of ours. Other cells bring their text; a result is worked out anew,
// and without a format a due day would read 46053, and 19% would read 0.19.
import { CURRENCY_SIGNS } from '#shared/sheets/formats/format-display.ts';
import { ADDED_HOURS, type GridFormat } from '#shared/sheets/formats/grid-format.ts';

/** Null where the number as it is says the same. */
export function resultFormat(code: string, isMoment: boolean): GridFormat | null {
  if (code.length > LONGEST_CODE) return null;
  // What follows an underscore or a star only takes room, and [$-407] only names a language.
  const [shown = ''] = code.replace(/[_*].|\[\$-[^\]]*\]/g, '').split(/;(?=(?:[^"]*"[^"]*")*[^"]*$)/);
  if (isMoment) {
    const letters = lettersOf(shown);
    const hasTime = /[hs]/i.test(letters);
    if (!hasTime) return { kind: 'date' };
    if (showsLength(code)) return null;
    if (letters.includes('[')) return ADDED_HOURS;
    return { kind: /[yd]/i.test(letters) ? 'datetime' : 'time' };
  }
  const digits = shown.replace(/"[^"]*"|\\.|\[[^\]]*\]/g, '');
  if (!/[0#]/.test(digits) || /[eE?/]/.test(digits)) return null;
  const [, places = ''] = /\.([0#]+)/.exec(digits) ?? [];
  const decimals = places.length;
  if (digits.includes('%')) return { kind: 'percent', decimals };
  const currency = currencyIn(shown);
  if (currency) return { kind: 'currency', currency, decimals };
  return digits.includes(',') ? { kind: 'thousands', decimals } : { kind: 'decimal', decimals };
}

/** Minutes or seconds that go on and on. No format of ours shows such a length of time. */
export function showsLength(code: string): boolean {
  return code.length <= LONGEST_CODE && /\[[hms]+\](?!:mm(?!:s))/i.test(lettersOf(code));
}

/** Without words, and names of languages. */
function lettersOf(code: string): string {
  return code.replace(/"[^"]*"|\\.|\[\$[^\]]*\]/g, '');
}

/** Workbooks allow no longer ones. */
const LONGEST_CODE = 255;

/** "€" stands there as it is, in quotes, or as [$€-407]; "CHF" only in the last two. */
function currencyIn(code: string): string | undefined {
  const named = /\[\$([^\]-]+)|"([^"]*)"/.exec(code);
  const name = (named?.[1] ?? named?.[2] ?? '').trim();
  if (/^[A-Z]{3}$/.test(name)) return name;
  return Object.entries(CURRENCY_SIGNS).find(([, sign]) => (name ? sign === name : code.includes(sign)))?.[0];
}
