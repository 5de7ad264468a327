// SUBTOTAL folds what a filter leaves, and passes over cells that are subtotals themselves.
import { type Fold, SUBTOTAL_FNS } from '../functions/folds.ts';
import type { ArgSpan, FormulaParser } from './formula-parser.ts';
import { addressesIn, parseRef, rectBetween } from './references.ts';
import { CalcError, type CellValue, type GridRect } from './values.ts';

/** The chosen function and the values for it. What is passed over is never read, so its errors don't count. */
export function subtotal(
  parser: FormulaParser,
  spans: readonly ArgSpan[],
): { fold: Fold; values: CellValue[] } {
  if (spans.length < 2) throw CalcError.of('#N/A');
  const code = Math.floor(parser.num(parser.evalOne(spans[0]!)));
  const fold = code > 100 ? SUBTOTAL_FNS[code - 101] : SUBTOTAL_FNS[code - 1];
  if (!fold) throw CalcError.of('#VALUE!');
  const values: CellValue[] = [];
  for (const span of spans.slice(1)) {
    const rect = rectOf(parser.src.slice(span.s, span.e).trim());
    if (!rect) for (const value of parser.evalMany(span).v) values.push(value);
    else {
      for (const { row, col } of addressesIn(rect)) {
        if (!isPassedOver(parser, row, col)) values.push(parser.lookup(row, col));
      }
    }
  }
  return { fold, values };
}

const SUBTOTAL_IN = /\bSUBTOTAL\s*\(/i;
const REFERENCE_OR_RANGE = /^(\$?[a-z]+\$?\d+)(?::(\$?[a-z]+\$?\d+))?$/i;

/** Null when the argument is neither a reference nor a range. */
function rectOf(text: string): GridRect | null {
  const [, from, to] = REFERENCE_OR_RANGE.exec(text) ?? [];
  if (!from) return null;
  const rect = parseRef(from) && rectBetween(from, to ?? from);
  if (!rect) throw CalcError.of('#REF!');
  return rect;
}

function isPassedOver({ grid }: FormulaParser, row: number, col: number): boolean {
  return grid.hidden?.(row) === true || SUBTOTAL_IN.test(grid.formula?.(row, col) ?? '');
}
