// What a person who writes a formula is offered: functions by their name, and the ranges that lie at hand.
import { GRID_FUNCTION_HELP, GRID_FUNCTIONS } from '../functions/function-table.ts';
import { parseNumericText, pointedThousands } from './numeric-text.ts';
import { rangeText } from './references.ts';

export interface FormulaSuggestion {
  /** What goes into the cell. */
  insert: string;
  label: string;
  help: string;
}

/** For what was typed so far, with or without its "=". */
export function suggestFunctions(typed: string): FormulaSuggestion[] {
  const wanted = typed.replace(/^=/, '').toUpperCase().trim();
  if (!wanted) return [];
  return GRID_FUNCTIONS.filter((name) => name.includes(wanted))
    .sort(
      (a, b) =>
        Number(b.startsWith(wanted)) - Number(a.startsWith(wanted)) || a.length - b.length || (a < b ? -1 : 1),
    )
    .map((name) => ({ insert: `${name}(`, label: name, help: GRID_FUNCTION_HELP[name] ?? '' }));
}

/** The numbers above the cell and those to its left. The first row of a table is its head. */
export function suggestRanges({ text }: TextModel, row: number, col: number): FormulaSuggestion[] {
  if (!text[row]) return [];
  const found: FormulaSuggestion[] = [];
  const above = numbersAbove(text, row, col);
  if (above) {
    const insert = rangeText({ r0: row - above, c0: col, r1: row - 1, c1: col });
    found.push({ insert, label: insert, help: `The ${above} ${above === 1 ? 'value' : 'values'} above` });
  }
  const left = numbersLeft(text[row], col);
  if (left.length > 1) {
    const insert = rangeText({ r0: row, c0: left[0]!, r1: row, c1: left.at(-1)! });
    found.push({ insert, label: insert, help: `The ${left.length} values in this row` });
  }
  return found;
}

/** Whole formulas for a cell in which only "=" stands: the sum and the mean of what lies beside it. */
export function suggestForCell(
  model: TextModel,
  row: number,
  col: number,
): { formula: string; label: string }[] {
  return suggestRanges(model, row, col).flatMap(({ insert, help }) => {
    const what = help.charAt(0).toLowerCase() + help.slice(1);
    return [
      { formula: `=SUM(${insert})`, label: `Adds ${what}` },
      { formula: `=AVERAGE(${insert})`, label: `The mean of ${what}` },
    ];
  });
}

interface TextModel {
  text: readonly (readonly string[])[];
}

function numbersAbove(text: TextModel['text'], row: number, col: number): number {
  let count = 0;
  while (row - count - 1 > 0 && isNumber(text[row - count - 1]![col])) count++;
  return count;
}

function numbersLeft(texts: readonly string[], col: number): number[] {
  return texts.slice(0, col).flatMap((text, at) => (isNumber(text) ? [at] : []));
}

function isNumber(text: string | undefined): boolean {
  return text !== undefined && (parseNumericText(text) ?? pointedThousands(text)) !== null;
}
