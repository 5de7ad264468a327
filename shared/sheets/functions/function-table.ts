// Every function of the formula language, by name.
import type { ArgSpan, FormulaParser } from '../formula/formula-parser.ts';
import { CalcError, type GridValue } from '../formula/values.ts';
import { ARITHMETIC } from './arithmetic.ts';
import { DATES } from './dates.ts';
import { FINDING } from './finding.ts';
import { FunctionCall, type GridFunction } from './grid-function.ts';
import { LOGIC } from './logic.ts';
import { MONEY } from './money.ts';
import { STATISTICS } from './statistics.ts';
import { WORDS } from './words.ts';

/**
 * Families are merged in this order, and a name that occurs in two of them would keep the entry of
 * the later one.
 */
const FUNCTIONS: ReadonlyMap<string, GridFunction> = new Map(
  [STATISTICS, LOGIC, FINDING, ARITHMETIC, MONEY, WORDS, DATES].flatMap((family) => Object.entries(family)),
);

export const GRID_FUNCTIONS: readonly string[] = [...FUNCTIONS.keys()];

/** One line for each function. */
export const GRID_FUNCTION_HELP: Readonly<Record<string, string>> = Object.fromEntries(
  [...FUNCTIONS].map(([name, { help }]) => [name, help]),
);

/** The name is in upper case. */
export function callFunction(name: string, parser: FormulaParser, spans: readonly ArgSpan[]): GridValue {
  const called = FUNCTIONS.get(name);
  if (!called) throw CalcError.of('#NAME?');
  // Checked before an argument is evaluated, so the functions can read their required arguments
  // without testing that they exist. IF takes 1 to 3, so four spans end here.
  if (spans.length < called.least || spans.length > called.most) throw CalcError.of('#VALUE!');
  // The spans go on unevaluated. That lets IF leave a branch alone and IFERROR catch what its
  // first argument throws.
  return called.run(new FunctionCall(parser, spans));
}
