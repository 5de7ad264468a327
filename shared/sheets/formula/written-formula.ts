// What begins with "=" and still can't be a formula: in "=Multitool 12= Pro", two words stand side by side. It is a name.
import { looksLikeFormula, replaceOutsideStrings } from './formula-text.ts';

/** Whether what somebody writes into a cell, or a file has there, becomes a formula. */
export function isWrittenFormula(text: string | null | undefined): text is string {
  return looksLikeFormula(text) && !hasWordsSideBySide(text);
}

/** Two ranges may stand so: they mean the cells that both have. A function that nobody knows is a function all the same. */
export function hasWordsSideBySide(formula: string): boolean {
  let has = false;
  replaceOutsideStrings(formula, (stretch) => {
    has ||= [...stretch.replace(NAME_OF_SHEET, '').matchAll(SIDE_BY_SIDE)].some(
      ([, one = '', other = '']) => /\p{L}/u.test(one + other) && !(RANGE.test(one) && RANGE.test(other)),
    );
    return stretch;
  });
  return has;
}

const NAME_OF_SHEET = /'(?:[^']|'')*'(?=!)/g;
const SIDE_BY_SIDE = /(?<![\p{L}\d_.$:!])([\p{L}\d_.$:!]+)\s+(?=([\p{L}\d_.$:!]+))/gu;
const RANGE = /^\$?[A-Z]{1,3}\$?\d*(?::\$?[A-Z]{1,3}\$?\d*)?$/i;
