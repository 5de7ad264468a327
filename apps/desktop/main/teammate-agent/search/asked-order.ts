// Which of several files that fit alike is meant: the latest, the longest, the one before the last.
import type { OrderRecord, SortOrder } from '#shared/asks/records/ask-reading.ts';
import { wallMs } from './asked-time.ts';
import type { IndexedFile, Measured } from './file-index.ts';

interface Placed {
  file: IndexedFile;
  measured: Measured;
  score: number;
}

/** Files that are nearly as good as the best one. */
const NEAR = 0.85;
const NEWEST: SortOrder = { by: 'date', dir: 'desc' };

/** The rows that are about as good as the best one change places; the others stay behind them. */
export function inOrder<Row extends Placed>(
  rows: readonly Row[],
  { sort, stepBack }: OrderRecord,
  wantsLatest: boolean,
): Row[] {
  const order = sort ?? (wantsLatest ? NEWEST : null);
  if (!order) return [...rows];
  const least = (rows[0]?.score ?? 0) * NEAR;
  const near = rows.filter(({ score }) => score >= least);
  near.sort((a, b) => placeOf(b, order) - placeOf(a, order));
  return [...(stepBack ? before(near, stepBack.anchor) : near), ...rows.slice(near.length)];
}

/** Whether the order tells the first row from the second. */
export function isFirst(rows: readonly Placed[], { sort }: OrderRecord, wantsLatest: boolean): boolean {
  const order = sort ?? (wantsLatest ? NEWEST : null);
  const [first, second] = rows;
  return Boolean(order && first && second && placeOf(first, order) > placeOf(second, order));
}

/** Of the newest, or of the newest in a state ("before the signed one"), what came before it. */
function before<Row extends Placed>(rows: readonly Row[], anchor: string | null): Row[] {
  const isAnchor = ({ file }: Row) =>
    anchor === null ||
    file.name.toLowerCase().includes(anchor) ||
    file.paper?.states.some((state) => state.endsWith(`:${anchor}`));
  const at = rows.findIndex(isAnchor);
  return at < 0 ? [...rows] : [...rows.slice(at + 1), ...rows.slice(0, at + 1)];
}

function placeOf({ file, measured }: Placed, { by, dir }: SortOrder): number {
  const value = by === 'date' ? timeOf(file, measured) : measure(measured, by);
  // Whatever doesn't say comes last, both ways.
  return value === null ? -Infinity : dir === 'desc' ? value : -value;
}

export function measure(file: Measured, by: SortOrder['by']): number | null {
  if (by === 'size') return file.sizeBytes;
  if (by === 'duration') return file.durS;
  return by === 'date' ? (file.takenMs ?? wallMs(file.mtimeMs)) : file[by];
}

/** The month that a paper is for says more than the day on which it was saved. */
export function timeOf({ periods, mtimeMs }: IndexedFile, { takenMs }: Measured): number {
  if (takenMs !== null) return takenMs;
  const { month = 12, year } = periods?.periods[0] ?? {};
  const said = year ?? periods?.years[0];
  return said ? Math.min(Date.UTC(said, month, 0), wallMs(mtimeMs)) : wallMs(mtimeMs);
}
