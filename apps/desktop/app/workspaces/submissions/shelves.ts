// The two shelves of the workspace's forms: those that have been answered, and those that wait for the first answer.

import type { DatasetSummary, SubmissionCounts } from '#shared/responses/dataset-summary.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { type BuildRows, isLiveRow, type SubmissionRow } from './rows.ts';

export interface SubmissionShelves {
  active: SubmissionRow[];
  empty: SubmissionRow[];
  counts: SubmissionCounts;
}

export interface ShelfGroup {
  /** "all" where nobody can tell which pages are on the web. */
  key: 'live' | 'draft' | 'all';
  rows: SubmissionRow[];
  /** Also of those that have no row here. */
  count: number;
}

/** No shelf shows more: beyond it, the person searches. */
export const HARD_CAP = 50;
/** What both shelves share until the person asks for all. */
export const COLLAPSED_CAP = 6;

const NO_COUNTS: SubmissionCounts = {
  activeCount: 0,
  emptyCount: 0,
  responses: 0,
  liveWaiting: 0,
  matchedActive: 0,
  matchedEmpty: 0,
  matchedResponses: 0,
};

/** In the order of the ids. All rows are built together, so that equal titles are told apart across both shelves. */
export function shelvesFrom(
  build: BuildRows,
  records: readonly DatasetSummary[],
  ids: { active: readonly string[]; empty: readonly string[] },
  counts: Partial<SubmissionCounts>,
): SubmissionShelves {
  const rows = new Map(build(records).map((row) => [row.datasetId, row]));
  const shelf = (wanted: readonly string[]) => wanted.flatMap((id) => rows.get(id) ?? []);
  return { active: shelf(ids.active), empty: shelf(ids.empty), counts: { ...NO_COUNTS, ...counts } };
}

/** The same from a plain list of datasets: found, sorted and counted here. */
export function shelvesFromListing(
  build: BuildRows,
  records: readonly DatasetSummary[],
  query: string,
): SubmissionShelves {
  const rows = build(
    records.filter(({ kind = 'form', createdFromPageId }) => !NO_FORMS.includes(kind) && createdFromPageId),
  );
  const wanted = searchedName(query);
  const matches = ({ haystack }: SubmissionRow) => haystack.includes(wanted);
  const answered = rows.filter(({ realCount }) => realCount > 0);
  const waiting = rows.filter(({ realCount }) => realCount === 0);
  const active = answered.filter(matches).sort(latest(({ lastRealAt }) => lastRealAt ?? 0));
  const empty = waiting.filter(matches).sort(latest(({ createdAt }) => createdAt));
  return {
    active: active.slice(0, HARD_CAP),
    empty: empty.slice(0, HARD_CAP),
    counts: {
      activeCount: answered.length,
      emptyCount: waiting.length,
      responses: answersOf(answered),
      matchedActive: active.length,
      matchedEmpty: empty.length,
      matchedResponses: answersOf(active),
      liveWaiting: waiting.filter(isLiveRow).length,
    },
  };
}

/** Those on the web first. `liveTotal` is missing where the service doesn't say how many these are. */
export function groupEmptyShelf(
  rows: readonly SubmissionRow[],
  isLive: (row: SubmissionRow) => boolean,
  { total, liveTotal }: { total: number; liveTotal?: number },
): ShelfGroup[] {
  const all = Math.max(0, total);
  if (all === 0) return [];
  const live = rows.filter(isLive);
  const drafts = rows.filter((row) => !isLive(row));
  const isTold = liveTotal !== undefined && liveTotal >= 0;
  if (!isTold && rows.length < all) return [{ key: 'all', rows: [...rows], count: all }];
  const liveCount = isTold ? Math.min(liveTotal, all) : live.length;
  const groups: ShelfGroup[] = [
    { key: 'live', rows: live, count: liveCount },
    { key: 'draft', rows: drafts, count: all - liveCount },
  ];
  return groups.filter(({ count }) => count > 0);
}

/** How many rows each shelf shows. Each is sure of half the cap, and passes on what it doesn't need. */
export function shelfBudget(
  sizes: readonly number[],
  cap: number,
  isExpanded: boolean,
  hardCap = Number.POSITIVE_INFINITY,
): number[] {
  if (isExpanded) return sizes.map((size) => Math.min(size, hardCap));
  const [first = 0, second = 0] = sizes;
  if (sizes.length < 2) return sizes.map((size) => Math.min(size, cap));
  const half = Math.floor(cap / 2);
  const shown = Math.min(first, Math.max(half, cap - Math.min(half, second)));
  return sizes.map((_, at) => [shown, Math.min(second, cap - shown)][at] ?? 0);
}

const NO_FORMS = ['upload', 'booking'];

function latest(timeOf: (row: SubmissionRow) => number) {
  return (a: SubmissionRow, b: SubmissionRow): number =>
    timeOf(b) - timeOf(a) || a.title.localeCompare(b.title);
}

function answersOf(rows: readonly SubmissionRow[]): number {
  return rows.reduce((sum, { realCount }) => sum + realCount, 0);
}
