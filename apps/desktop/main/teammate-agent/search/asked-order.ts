// Which of several files that fit alike is meant: the latest, the longest, the one before the last.
import type { OrderRecord, SortOrder } from '#shared/asks/records/ask-reading.ts';
import { wallMs } from './asked-time.ts';
import type { IndexedFile, Measured } from './file-index.ts';
import { saidDays } from './said-days.ts';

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
  near.sort((a, b) => compared(b, a, order));
  return [...(stepBack ? before(near, stepBack.anchor) : near), ...rows.slice(near.length)];
}

/** Whether the order tells the first row from the second. */
export function isFirst(rows: readonly Placed[], { sort }: OrderRecord, wantsLatest: boolean): boolean {
  const order = sort ?? (wantsLatest ? NEWEST : null);
  const [first, second] = rows;
  return Boolean(order && first && second && compared(first, second, order) > 0);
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

const TOGETHER_MS = 60_000;

/** Versions of a thing that were copied together have one time: then the day or the number in their names decides. */
function compared(a: Placed, b: Placed, order: SortOrder): number {
  const [one, other] = [placeOf(a, order), placeOf(b, order)];
  if (one === other && order.by !== 'date') return 0;
  if (order.by === 'date' && Math.abs(one - other) <= TOGETHER_MS) {
    const [first, second] = [versionOf(a.file), versionOf(b.file)];
    const later = first.day - second.day || first.number - second.number;
    if (first.thing === second.thing && later !== 0) return order.dir === 'desc' ? later : -later;
  }
  return one === other ? 0 : one - other;
}

/** "Offer v2" and "Offer v10" are one thing. */
function versionOf({ name, mtimeMs }: IndexedFile): { thing: string; day: number; number: number } {
  const stem = name.replace(/\.\w{1,8}$/, '');
  const days = saidDays(stem, new Date(mtimeMs).getFullYear());
  return {
    thing: stem
      .toLowerCase()
      .replace(/[\d\s()._-]+/g, ' ')
      .trim(),
    day: Math.max(0, ...days),
    number: Number(/\d{1,3}(?:\.\d{1,2})?(?=\D*$)/.exec(stem)?.[0] ?? 0),
  };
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
