// Counts searches as people mean them: a query typed letter by letter is one search, and one that was of use is one find.
import type { DayCounts, UseKey } from './use-report.ts';
import { isCounting, mergeUse, tallyUse } from './use-tally.ts';

/** A search after a longer pause is another one. */
const SEARCH_GAP_MS = 60_000;

export class SearchRun {
  private readonly names: { search: UseKey; found: UseKey };
  private readonly count: (name: UseKey) => void;
  private readonly clock: () => number;
  private open = false;
  private hit = false;
  private last = 0;

  constructor(
    names: { search: UseKey; found: UseKey } = { search: 'searches', found: 'found' },
    count: (name: UseKey) => void = tallyUse,
    clock: () => number = Date.now,
  ) {
    this.names = names;
    this.count = count;
    this.clock = clock;
  }

  /** After each answer that is shown. */
  searched(): void {
    const now = this.clock();
    if (!this.open || now - this.last > SEARCH_GAP_MS) {
      this.count(this.names.search);
      this.open = true;
      this.hit = false;
    }
    this.last = now;
  }

  /** When the person does something with a result. */
  used(): void {
    if (this.open && !this.hit) {
      this.count(this.names.found);
      this.hit = true;
    }
    this.open = false;
  }
}

/** Of what a browser asks the person's own computers for. */
export const ownSearchRun = new SearchRun();

/** A phone's search for photos has a run of its own. */
export const photoSearchRun = new SearchRun({ search: 'photoSearches', found: 'photoFound' });

export interface Drawer {
  /** By the day. Told that nothing is counted, it forgets its own counts. */
  counts(on: boolean): Promise<Record<string, { inserts?: number; cards?: number }> | null>;
}

/** Takes over what the phone's drawer has counted while the app was closed. */
export async function drainDrawer({
  drawer,
  tally = { on: isCounting, merge: mergeUse },
  log,
}: {
  drawer: Drawer | null | undefined;
  tally?: { on(): boolean; merge(day: string, counts: DayCounts): void };
  log: { warn(message: string, ...more: unknown[]): void };
}): Promise<void> {
  if (!drawer) return;
  const on = tally.on();
  const days = await drawer.counts(on).catch((error) => {
    log.warn('[tm-use] drawer counts not read', { code: Object(error).code ?? 'error' });
    return null;
  });
  if (!on || !days) return;
  for (const [day, told] of Object.entries(days)) {
    const { inserts, cards } = Object(told) as { inserts?: number; cards?: number };
    const counts = { ...counted('drawerInserts', inserts), ...counted('drawerCards', cards) };
    if (Object.keys(counts).length > 0) tally.merge(day, counts);
  }
}

function counted(name: UseKey, count: number | undefined): DayCounts {
  return Number.isInteger(count) && count! > 0 ? { [name]: count } : {};
}
