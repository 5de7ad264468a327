// What a formula shows that is nothing but a day: people who write =TODAY() don't want to read 46388.
import type { GridNumberFormat } from '../../page/format/document-values.ts';

/** For a cell that has no format; null where the formula may answer anything. `=TODAY()+14` is a day, too. */
export function dayFormatOf(formula: string): GridNumberFormat | null {
  const name = DAY.exec(formula)?.[1]?.toUpperCase();
  return name ? (name === 'NOW' ? 'datetime' : 'date') : null;
}

const DAY = /^\s*=\s*(TODAY|NOW|DATE|EDATE|EOMONTH|WORKDAY)\s*\((?:[^()]|\([^()]*\))*\)\s*(?:[-+]\s*\d+\s*)?$/i;
