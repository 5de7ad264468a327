/**
 * The shell tells of others' cells by their places in its own copy. In a long sheet, whose cells have no ids, that may lack a column
 * that the person has just put in.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { lastReport, wasHeard } from '../../core/collaboration/report-stamp.ts';
import { columnsOf, columnsSince, nameColumns } from '../cells/grid-order.ts';

/** To be called right after a table's new shape was reported. `before` are the columns that it had; `step` takes it back. */
export function noteReshaped(table: HTMLTableElement, before: readonly string[], step?: UndoEntry): void {
  const after = columnsOf(table);
  if (step) columnsAt.set(step, { before, after });
  if (String(before) === String(after)) return;
  reshaped = reshaped.filter((one) => one.table.isConnected);
  reshaped.push({ table, before, report: lastReport() });
}

/** The same for an undo or redo, which puts another table in the place of one: the columns that are left keep their names. */
export function noteTableReplaced(
  step: UndoEntry,
  side: 'before' | 'after',
  old: HTMLTableElement,
  table: HTMLTableElement,
): void {
  const known = columnsAt.get(step);
  const before = columnsOf(old);
  if (!known || !nameColumns(table, shownColumns(before, known[OTHER[side]], known[side]))) return;
  for (const one of reshaped) if (one.table === old) one.table = table;
  noteReshaped(table, before);
}

/** `now` with what leads from the columns of one side to those of the other. Others may have put in some, or taken some out, since. */
function shownColumns(
  now: readonly string[],
  written: readonly string[],
  wanted: readonly string[],
): readonly string[] {
  const columns = now.filter((name) => wanted.includes(name) || !written.includes(name));
  for (const [at, name] of wanted.entries())
    if (!written.includes(name)) columns.splice(columns.indexOf(wanted[at - 1]!) + 1, 0, name);
  return columns;
}

const OTHER = { before: 'after', after: 'before' } as const;
const columnsAt = new WeakMap<UndoEntry, Record<'before' | 'after', readonly string[]>>();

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
