// Which formulas of a workbook can be worked out here. The others come in as their results: worked out anew, they would show
// an error, or another number, in the place of what the workbook showed.
import { replaceOutsideStrings } from '#shared/sheets/formula/formula-text.ts';
import { parseRef } from '#shared/sheets/formula/references.ts';
import { GRID_FUNCTIONS } from '#shared/sheets/functions/function-table.ts';

/**
 * Without its "=", and with commas and points. It may name cells of its own sheet and functions that there are.
 */
export function canBeWorkedOut(formula: string): boolean {
  let isOurs = true;
  replaceOutsideStrings(formula, (stretch) => {
    const text = stretch.replace(ERROR, '0');
    isOurs &&= !OTHER_SIGNS.test(text) && [...text.matchAll(WORD)].every(isKnown);
    return stretch;
  });
  return isOurs;
}

/** There an empty cell equals 0. Here it is no number: what a formula asks about 0 is said for both. */
export function withEmptyAsZero(formula: string): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(
      BESIDE_ZERO,
      (_, before: string, cell: string, sign: string) =>
        `${before}${sign === '=' ? 'OR' : 'AND'}(${cell}${sign}0,${cell}${sign}"")`,
    ),
  );
}

/** There "Paid" equals "paid". Here it does when both are in capitals. */
export function withAnyCase(formula: string): string {
  return formula.replace(
    BESIDE_TEXT,
    (_, cell: string, sign: string, text: string) => `UPPER(${cell})${sign}"${text.toUpperCase()}"`,
  );
}

const BESIDE_TEXT = /(\$?[A-Z]{1,3}\$?\d+)\s*(=|<>)\s*"([^"]+)"/gi;
const BESIDE_ZERO = /(^|[(,]\s*)(\$?[A-Z]{1,3}\$?\d+)\s*(=|<>)\s*0(?=\s*(?:[),]|$))/gi;
const ERROR = /#(?:N\/A|[A-Z\d/]+[!?])/g;
/** Other sheets and files, named tables, lists of values, joined texts; whole rows; numbers such as 1E6. */
const OTHER_SIGNS = /[^\w\s.,:$()+\-*/^<>=%]|(?<![\w$.])\$?\d+\s*:|(?<![\w.$])[\d.]+E[+-]?\d/i;
const WORD = /(?<![\w.$])(\$?[A-Z_][\w.$]*)(\s*\()?/gi;
const FUNCTIONS = new Set([...GRID_FUNCTIONS, 'TRUE', 'FALSE']);

function isKnown([, word = '', call]: RegExpExecArray): boolean {
  if (call) return FUNCTIONS.has(word.toUpperCase());
  return /^(?:TRUE|FALSE)$/i.test(word) || (/^\$?[A-Z]{1,3}\$?\d+$/i.test(word) && parseRef(word) !== null);
}
