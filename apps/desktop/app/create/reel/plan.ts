// Which pages of the results are read for the reel: a few, from all over each list, the best query's first.

export const REEL_PAGES = 4;
export const REEL_PAGE_SIZE = 12;

export interface ReelPage {
  /** Its place in the list of queries. */
  query: number;
  offset: number;
}

export interface ReelBudget {
  pages?: number;
  pageSize?: number;
  /** How many pages the first query with results gets before the others. */
  lead?: number;
  /** From 0 up to, but not including, 1. */
  rand?: () => number;
}

/** `counts` says how many results each query has. */
export function planReelPages(counts: readonly unknown[], budget: ReelBudget = {}): ReelPage[] {
  const { pages = REEL_PAGES, pageSize = REEL_PAGE_SIZE, lead = 1, rand = Math.random } = budget;
  const totals = counts.map(wholeNumber);
  const room = totals.map((total) => Math.ceil(total / pageSize));
  const first = room.findIndex((most) => most > 0);
  if (first < 0) return [];
  const given = totals.map(() => 0);
  given[first] = Math.min(pages, room[first]!, Math.max(1, lead));
  for (let left = pages - given[first]; left > 0; left--) {
    const withRoom = given.map((has, query) => ({ has, query })).filter(({ has, query }) => has < room[query]!);
    if (withRoom.length === 0) break;
    const next = withRoom.reduce((least, other) => (other.has < least.has ? other : least));
    given[next.query]! += 1;
  }
  return given
    .flatMap((has, query) =>
      has === 0
        ? []
        : spreadOffsets(totals[query]!, { pages: has, pageSize, rand }).map((offset, turn) => ({
            query,
            offset,
            turn,
          })),
    )
    .toSorted((a, b) => a.turn - b.turn || a.query - b.query)
    .map(({ query, offset }) => ({ query, offset }));
}

/** Where pages begin that lie all over a list. Fewer than asked for, when they would fall on the same place. */
export function spreadOffsets(total: number, budget: Omit<ReelBudget, 'lead'> = {}): number[] {
  const { pages = REEL_PAGES, pageSize = REEL_PAGE_SIZE, rand = Math.random } = budget;
  if (total <= pageSize) return [0];
  const span = total / pages;
  const slack = Math.max(0, Math.floor(span - pageSize));
  const offsets = Array.from({ length: pages }, (_, at) =>
    Math.min(Math.floor(at * span + rand() * slack), total - pageSize),
  );
  return [...new Set(offsets)];
}

function wholeNumber(count: unknown): number {
  const number = Math.floor(Number(count));
  return Number.isFinite(number) ? Math.max(0, number) : 0;
}
