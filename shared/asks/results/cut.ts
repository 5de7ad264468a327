// How many of a search's rows to show at once: those that are about as good as the best, or a few of the closest.

import type { FindRow, RowCut } from '../records/find-row.ts';

export type Breadth = 'many' | 'one' | 'any';

export type CutRow = Pick<FindRow, 'text' | 'pic' | 'score' | 'p' | 'known' | 'cues' | 'placed'>;

/**
 * A row counts while its text, its picture or its score is no further below the best than the `…Drop` of the scale. A
 * scale whose best stays below its `…Live` says nothing.
 */
export const CUT_TUNING = {
  textDrop: 0.25,
  manyTextDrop: 0.5,
  picDrop: 0.02,
  manyPicDrop: 0.05,
  scoreDrop: 0.2,
  manyScoreDrop: 0.45,
  textLive: 0.35,
  picLive: 0.05,
  scoreLive: 0.5,
  /** How many leading rows a picture alone can hold, unless many are wanted. */
  picDeep: 12,
  oneMax: 3,
  anyMax: 8,
  /** How many rows are shown when none is a sure answer. */
  closestN: 6,
};
export type CutTuning = typeof CUT_TUNING;

export interface CutRequest {
  breadth: Breadth;
  /** The first row is certainly an answer. */
  topSure?: boolean;
  /** The share of probability from which on the rows are sure together. */
  sureMass?: number;
  /** Good rows count wherever they stand. */
  anywhere?: boolean;
  /** So many rows belong together. */
  group?: number;
  tune?: Partial<CutTuning>;
}

export function confidentCut(rows: readonly CutRow[], request: CutRequest): RowCut {
  if (rows.length === 0) return { shown: 0, how: 'confident' };
  const { breadth, topSure = false, sureMass, anywhere = false } = request;
  const tuning = { ...CUT_TUNING, ...request.tune };
  const group = (request.group ?? 0) >= 2 ? Math.min(request.group!, rows.length) : 0;
  const isNear = nearTest(rows, breadth === 'many', tuning);
  let head = anywhere ? rows.filter(isNear).length : leading(rows, isNear);
  const mark = rows[0]!.cues ? 'cues' : rows[0]!.placed ? 'placed' : undefined;
  if (mark) head = leading(rows, (row) => Boolean(row[mark] || row.known));
  if (breadth === 'one') head = Math.min(head, tuning.oneMax);
  if (breadth === 'any') head = Math.min(head, tuning.anyMax);
  head = Math.max(head, group);
  const mass = rows.slice(0, head).reduce((sum, { p }) => sum + (p ?? 0), 0);
  const isSure = topSure || (sureMass !== undefined && mass >= sureMass);
  if ((!isSure || head === 0) && group === 0) {
    return { shown: Math.min(tuning.closestN, rows.length), how: 'closest' };
  }
  return { shown: Math.max(head, 1), how: 'confident' };
}

function nearTest(
  rows: readonly CutRow[],
  wantsMany: boolean,
  tuning: CutTuning,
): (row: CutRow, at: number) => boolean {
  const unknown = rows.filter(({ known }) => !known);
  const least = (scale: 'text' | 'pic' | 'score', live: number, drop: number): number => {
    const best = unknown.reduce((most, row) => Math.max(most, finite(row[scale])), -Infinity);
    return best >= live ? best - drop : Infinity;
  };
  const text = least('text', tuning.textLive, wantsMany ? tuning.manyTextDrop : tuning.textDrop);
  const pic = least('pic', tuning.picLive, wantsMany ? tuning.manyPicDrop : tuning.picDrop);
  const score = least('score', tuning.scoreLive, wantsMany ? tuning.manyScoreDrop : tuning.scoreDrop);
  return (row, at) =>
    Boolean(row.known || row.cues || row.placed) ||
    finite(row.text) >= text ||
    ((wantsMany || at < tuning.picDeep) && finite(row.pic) >= pic) ||
    finite(row.score) >= score;
}

function finite(value: number | undefined): number {
  return value !== undefined && Number.isFinite(value) ? value : -Infinity;
}

function leading(rows: readonly CutRow[], counts: (row: CutRow, at: number) => boolean): number {
  const end = rows.findIndex((row, at) => !counts(row, at));
  return end < 0 ? rows.length : end;
}

/** What a search showed: its query, its rows in order, and how many of them. */
export interface ShownAnswer {
  q: string;
  refs: readonly string[];
  cut: RowCut;
}

/** The cut for a refined answer: what the person was looking at doesn't vanish. */
export function steadyCut(previous: ShownAnswer | null | undefined, next: ShownAnswer): RowCut {
  const { cut, refs } = next;
  if (previous?.q !== next.q || cut.shown >= previous.cut.shown) return cut;
  const onScreen = new Set(previous.refs.slice(0, previous.cut.shown));
  let { shown } = cut;
  for (let at = shown; at < Math.min(previous.cut.shown, refs.length); at++) {
    if (onScreen.has(refs[at]!)) shown = at + 1;
  }
  return { ...cut, shown };
}
