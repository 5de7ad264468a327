// How much of an answer the list shows.
import type { FindRow, RowCut } from '#shared/asks/records/find-row.ts';

export interface CutView {
  rows: readonly FindRow[];
  /** How many wait behind "more". */
  more: number;
  /** All rows are shown: so many of them are sure. */
  band?: number;
  /** They are only the closest ones. */
  closest: boolean;
  missed?: RowCut['missed'];
  missedWhen?: string;
  missedKind?: string;
  missedWhere?: string;
  /** The rest is older. */
  older?: boolean;
}

/** `expanded`: the person has asked for more. */
export function cutView(
  all: readonly FindRow[],
  cut: RowCut | undefined,
  expanded: boolean,
  maximum = Infinity,
): CutView {
  if (!cut) return { rows: all.slice(0, maximum), more: 0, closest: false };
  const { missed, missedWhen, missedKind, missedWhere } = cut;
  const isElse = missed === 'kind' || missed === 'absent';
  const facts = {
    ...(missed && { missed }),
    ...(missedWhen && { missedWhen }),
    ...(missed === 'kind' && missedKind && { missedKind, ...(missedWhere && { missedWhere }) }),
    older: cut.rest === 'older',
  };
  const least = Math.min(1, all.length);
  if (cut.all) {
    const band = Math.max(least, Math.min(cut.shown, all.length));
    return { rows: all, more: 0, band, closest: cut.how === 'closest' || isElse, ...facts };
  }
  const shown = expanded ? all.length : Math.max(least, Math.min(cut.shown, maximum, all.length));
  const closest = (cut.how === 'closest' && !expanded) || isElse;
  return { rows: all.slice(0, shown), more: all.length - shown, closest, ...facts };
}
