/**
 * The shell tells of others' cells by their places in its own copy. In a long sheet, whose cells have no ids, that may lack a column
 * that the person has just put in.
 */
import { lastReport, wasHeard } from '../../core/collaboration/report-stamp.ts';
import { columnsOf, columnsSince } from '../cells/grid-order.ts';

/** To be called right after a table's new shape was reported. `before` are the columns that it had. */
export function noteReshaped(table: HTMLTableElement, before: readonly string[]): void {
  if (String(before) === String(columnsOf(table))) return;
  // An undo puts another table in the place of one.
  reshaped = reshaped.filter((one) => one.table.isConnected);
  reshaped.push({ table, before, report: lastReport() });
}

/** Answers where a cell stands now that was told of when `ack` was the last report that the shell knew; -1 when its column is gone. */
export function columnSinceHeard(
  table: HTMLTableElement,
  ack: string | null | undefined,
): (c: number) => number {
  if (ack === undefined) return (c) => c;
  reshaped = reshaped.filter(({ report }) => !wasHeard(report, ack));
  const first = reshaped.find((one) => one.table === table);
  return first ? columnsSince(table, first.before) : (c) => c;
}

let reshaped: { table: HTMLTableElement; before: readonly string[]; report: number }[] = [];
