// Which formulas show a day or a time: people who write =TODAY() don't want to read 46388.
import type { GridNumberFormat } from '../../page/format/document-values.ts';
import { parseRef } from '../formula/references.ts';
import type { CellAddress } from '../formula/values.ts';
import { isOfOurTime, isTimeAlone, momentOf } from '../formula/written-days.ts';
import { ADDED_HOURS, type GridFormat } from './grid-format.ts';

/** For a cell that has no format; null where the formula may answer anything. `=TODAY()+14` is a day, too. */
export function dayFormatOf(formula: string): GridNumberFormat | null {
  const name = DAY.exec(formula)?.[1]?.toUpperCase();
  return name ? (name === 'NOW' ? 'datetime' : 'date') : null;
}

/**
 * What a result is shown as where the first cell that its formula names shows a day or a time: A2+14, MAX(A2:A9), C2-B2. Null for a mere number,
 * as the days between two days are. `shownAt` says what a cell shows.
 */
export function formatLikeFirst(
  formula: string,
  result: number,
  shownAt: (cell: CellAddress) => string,
): GridFormat | null {
  // No day, and no hours that anybody adds up.
  if (Math.abs(result) > 366 && !isOfOurTime(result)) return null;
  const cell = parseRef(SAME_KIND.exec(formula)?.[1] ?? '');
  const shown = cell ? shownAt(cell) : '';
  if (!/\d\D+\d/.test(shown)) return null;
  if (isTimeAlone(shown)) return isOfOurTime(result) ? null : ADDED_HOURS;
  if (!isOfOurTime(result) || momentOf(shown, 'day') === null) return null;
  return { kind: Number.isInteger(result) ? 'date' : 'datetime' };
}

const DAY = /^\s*=\s*(TODAY|NOW|DATE|EDATE|EOMONTH|WORKDAY)\s*\((?:[^()]|\([^()]*\))*\)\s*(?:[-+]\s*\d+\s*)?$/i;
/** Sums and differences of cells, and what picks or adds up some of them. */
const SAME_KIND =
  /^\s*=\s*(?:(?:SUM|AVERAGE|MEDIAN|MIN|MAX|MOD|ABS)\s*\(\s*)?(\$?[a-z]+\$?\d+)(?:\s*[-+:]\s*(?:\$?[a-z]+\$?)?\d+)*\s*(?:[,;]\s*1\s*)?\)?\s*$/i;
